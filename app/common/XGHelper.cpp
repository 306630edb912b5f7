#include "app/common/XGHelper.h"

#include "app/common/TextForm.h"
#include "platform/base/PropertyList.h"

#include <QCryptographicHash>
#include <QJsonDocument>
#include <QRegularExpression>
#include <QTextDocumentFragment>
#include <QTimeZone>
#include <QUrlQuery>

namespace XGHelper {

QByteArray toJSONData(const QVariant &value)
{
    const QJsonDocument document = QJsonDocument::fromVariant(value);
    const QByteArray compact = document.toJson(QJsonDocument::Compact);
    return compact == "[]" || compact == "{}" ? compact : document.toJson();
}

QString replacePCSubmit(const QVariant &answer)
{
    return answer.toString().replace("i-m-g", "img").replace("s-r-c", "src");
}

QString plainText(const QString &written)
{
    static const QRegularExpression tag(R"((?i)</\w+>|<br\b)"), entity(R"(&#?\w+;)");
    const bool hasTags = written.contains(tag);
    if (!hasTags && !written.contains(entity))
        return written;
    const QString html = hasTags ? written : written.toHtmlEscaped().replace("&amp;", "&").replace('\n', "<br>");
    return QTextDocumentFragment::fromHtml(html).toPlainText().remove(QChar::ObjectReplacementCharacter);
}

QList<int> NSCalendarMethod(qint64 stamp)
{
    const QDate date = QDateTime::fromSecsSinceEpoch(stamp).date();
    return {date.year(), date.month(), date.day()};
}

QString urlEncodingUTF8(const QString &text) { return QUrl::toPercentEncoding(text); }

QString maskedAccount(QString account)
{
    constexpr qsizetype shownStart = 3, hiddenLength = 4;
    return account.replace(std::min(shownStart, account.size()), hiddenLength, "****");
}

bool isEmpty(const QString &text) { return text.trimmed().isEmpty(); }

bool stringContentString(const QString &text, const QString &part) { return !part.isEmpty() && text.contains(part); }

QString MD5Digest(const QString &text)
{
    return QCryptographicHash::hash(text.section(QChar(0), 0, 0).toUtf8(), QCryptographicHash::Md5).toHex();
}

std::optional<QVariantMap> dictionaryWithContentsOfData(const QByteArray &bytes)
{
    const QVariant top = propertylist::parse(bytes).value_or(QVariant());
    return top.typeId() == QMetaType::QVariantMap ? std::optional(top.toMap()) : std::nullopt;
}

QString encodeData(const QByteArray &bytes) { return bytes.isNull() ? QString() : QString(bytes.toBase64()); }

QString NSDataToHex(const QByteArray &bytes) { return bytes.isEmpty() ? QString() : QString(bytes.toHex(' ')) + ' '; }

bool isValidEmail(const QString &text)
{
    static const QRegularExpression address(
        QRegularExpression::anchoredPattern(R"([A-Z0-9a-z._%+-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,4})"));
    return address.match(text).hasMatch();
}

QString setTimeInt(double seconds, const QString &format, const QString &timeZone)
{
    QDateTime moment = QDateTime::currentDateTime();
    if (seconds > 0)
        moment.setMSecsSinceEpoch(qint64(seconds * 1000));
    if (const QTimeZone zone(timeZone.toUtf8()); zone.isValid())
        moment = moment.toTimeZone(zone);
    return format.isEmpty() ? QString::number(moment.toSecsSinceEpoch()) : moment.toString(format);
}

QString dateFormatter(const QString &date, const QString &oldFormatter, const QString &newFormatter)
{
    const QDateTime moment = QDateTime::fromString(date, oldFormatter.isEmpty() ? "yyyy/MM/dd HH:mm:ss" : oldFormatter);
    return moment.isValid() ? moment.toString(newFormatter.isEmpty() ? "yyyy-MM-dd" : newFormatter) : textForm({});
}

QMap<QString, QString> parseQueryString(const QString &address)
{
    const QStringList parts = address.split('?');
    if (parts.size() < 2)
        return {};
    QMap<QString, QString> parameters{{"url", parts[0]}};
    for (const auto &[name, value] : QUrlQuery(parts[1]).queryItems(QUrl::FullyDecoded))
        parameters.insert(name, value);
    return parameters;
}

}
