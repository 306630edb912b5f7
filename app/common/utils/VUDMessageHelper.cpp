#include "app/common/utils/VUDMessageHelper.h"

#include <QDesktopServices>
#include <QUrl>

namespace VUDMessageHelper {

bool presentMail(const Mail &mail)
{
    // Each value is escaped by itself, so that an "&" in one adds no field.
    const auto escaped = [](const QString &text) { return QUrl::toPercentEncoding(text); };
    QByteArray address = "mailto:" + QUrl::toPercentEncoding(mail.address, "@") + "?subject=" + escaped(mail.subject)
        + "&body=" + escaped(mail.body);
    if (!mail.attachment.isEmpty())
        address += "&attach=" + escaped(mail.attachment);
    return QDesktopServices::openUrl(QUrl::fromEncoded(address));
}

}
