#include "app/common/Moment.h"

namespace {

// The steps of a count that was made by dates alone, less the last one when the time of day leaves it unfinished.
qint64 finished(qint64 steps, const QDateTime &reached, const QDateTime &goal)
{
    return steps - (steps > 0 && reached > goal) + (steps < 0 && reached < goal);
}

}

qint64 Moment::distanceInDaysToDate(const Moment &other) const
{
    return finished(daysTo(other), addDays(daysTo(other)), other);
}

Moment::Offset Moment::componentsWithOffsetFromDate(const Moment &other) const
{
    const int begun = (year() - other.year()) * 12 + month() - other.month();
    const qint64 months = finished(begun, other.addMonths(begun), *this);
    const Moment lastMonth = other.addMonths(int(months));
    const qint64 days = lastMonth.distanceInDaysToDate(*this);
    const qint64 rest = lastMonth.addDays(days).secsTo(*this);
    return {months / 12, months % 12, days, rest / 3600, rest / 60 % 60, rest % 60};
}
