#include "messaging/store/BodySearch.h"

#include "messaging/message/StoredBodies.h"

BodySearch::BodySearch(const QString &criteria)
    : criteria(criteria),
      expression(criteria, QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption)
{
    if (!expression.isValid())
        expression.setPattern(QRegularExpression::escape(criteria));
    expression.optimize();

    // Such words stand in the stored text just as they were said.
    static const QRegularExpression special(R"([\x00-\x1f"\\^$.|?*+()\[{])");
    isPlain = !criteria.contains(special);
}

bool BodySearch::matches(const QString &storedBodies) const
{
    // Most messages are ruled out here, without taking their bodies apart.
    if (isPlain && !storedBodies.contains(criteria, Qt::CaseInsensitive))
        return false;
    for (const CPMessageBody &body : bodiesFromStored(storedBodies)) {
        if (const auto *text = std::get_if<CPTextMessageBody>(&body); text && finds(text->text))
            return true;
        if (const auto *location = std::get_if<CPLocationMessageBody>(&body); location && finds(location->address))
            return true;
    }
    return false;
}
