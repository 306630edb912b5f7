#include "app/common/XGHelper.h"

#include "app/common/TextForm.h"

#include <QJsonDocument>
#include <QRegularExpression>
#include <QTimeZone>
#include <QUrlQuery>

namespace XGHelper {

QByteArray toJSONData(const QVariant &value)
{
    return QJsonDocument::fromVariant(value).toJson();
}

QString replacePCSubmit(const QVariant &answer)
{
    return answer.toString().replace("i-m-g", "img").replace("s-r-c", "src");
}

QList<int> NSCalendarMethod(qint64 stamp)
{
    const QDate date = QDateTime::fromSecsSinceEpoch(stamp).date();
    return {date.year(), date.month(), date.day()};
}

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
    const QDateTime moment = QDateTime::fromString(date, oldFormatter);
    return moment.isValid() ? moment.toString(newFormatter) : textForm({});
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
