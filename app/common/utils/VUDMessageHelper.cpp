#include "app/common/utils/VUDMessageHelper.h"

#include "app/common/utils/SystemPrograms.h"

#include <QRegularExpression>
#include <QUrl>

namespace VUDMessageHelper {

void presentMail(const Mail &mail, const Listener<QString> &failed)
{
    // Each value is escaped by itself, so that an "&" in one adds no field.
    const auto escaped = [](const QString &text) { return QUrl::toPercentEncoding(text); };
    QStringList arguments{"--utf8"};
    if (!mail.attachment.isEmpty())
        arguments << "--attach" << mail.attachment;
    arguments << "mailto:" + QUrl::toPercentEncoding(mail.address, "@") + "?subject=" + escaped(mail.subject)
            + "&body=" + escaped(mail.body);
    handOver("xdg-email", arguments, failed);
}

QString attachmentName(const QString &text)
{
    // A file's name holds 255 bytes, a letter up to four.
    static const QRegularExpression start("^.{0,60}", QRegularExpression::DotMatchesEverythingOption);
    static const QRegularExpression unsafe(R"([^\p{L}\p{N} ()+\-.·、，：（）《》“”]|^\.)");
    return start.match(text).captured().replace(unsafe, "_");
}

}
