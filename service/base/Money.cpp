/*
 * Converts between yuan as text and whole fen, without floating point.
 */
#include "service/base/Money.h"

#include <QRegularExpression>
#include <QVariant>

namespace service {

std::optional<Money> Money::parse(const QString &yuan)
{
    static const QRegularExpression amount(R"(\A(-?[0-9]{1,12})(?:\.([0-9]{1,2}))?\z)");
    const QRegularExpressionMatch match = amount.match(yuan);
    if (!match.hasMatch())
        return {};
    // Joins the digits: "-7.5" becomes "-7" and "50", so -750. At most 14 digits fit easily into
    // 64 bits.
    return Money{(match.captured(1) + match.captured(2).leftJustified(2, '0')).toLongLong()};
}

Money Money::of(const QJsonValue &yuan) { return parse(yuan.toVariant().toString()).value_or(Money()); }

QString Money::text() const
{
    // The sign is written separately, since -5 / 100 is 0 and "-0.05" would lose its minus.
    return QString(fen < 0 ? "-%1.%2" : "%1.%2").arg(qAbs(fen) / 100).arg(qAbs(fen) % 100, 2, 10, QChar('0'));
}

}
