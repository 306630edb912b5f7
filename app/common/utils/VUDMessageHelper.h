#pragma once

#include "app/common/Listener.h"

#include <QString>

namespace VUDMessageHelper {

struct Mail {
    QString address = {};
    QString subject = {};
    QString body = {};
    QString attachment = {}; // the path of a file, named as attachmentName() allows
};

/// Hands a mail to the system's mail program, where the student completes and sends it. What becomes of it there is
/// not told; only that no program took it.
void presentMail(const Mail &mail, const Listener<QString> &failed);

/// A file name made of any text. Mail programs take their attachments as a list in one text, so that a comma or a quote
/// in a name could add a file that the student did not choose.
QString attachmentName(const QString &text);

}
