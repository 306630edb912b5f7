#pragma once

#include <QString>

namespace VUDMessageHelper {

struct Mail {
    QString address = {};
    QString subject = {};
    QString body = {};
    QString attachment = {}; // the path of a file
};

/// Hands a mail to the system's mail program, where the student completes and sends it. The answer is false when the
/// system has none.
[[nodiscard]] bool presentMail(const Mail &mail);

}
