#include "messaging/store/BodySearch.h"

#include "messaging/message/StoredBodies.h"

BodySearch::BodySearch(const QString &criteria)
    : expression(criteria, QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption)
{
    if (!expression.isValid())
        expression.setPattern(QRegularExpression::escape(criteria));
    expression.optimize();

    // LIKE takes words as they stand in the stored text, and knows the two cases of ASCII letters only.
    static const QRegularExpression special(R"([\x00-\x1f"\\^$.|?*+()\[{])");
    const bool hasOtherCases = std::any_of(criteria.begin(), criteria.end(), [](QChar letter) {
        return letter.unicode() > 127 && letter.toLower() != letter.toUpper();
    });
    if (!criteria.contains(special) && !hasOtherCases)
        like = "%" + QString(criteria).replace('%', "\\%").replace('_', "\\_") + "%";
}

bool BodySearch::matches(const QString &storedBodies) const
{
    for (const CPMessageBody &body : bodiesFromStored(storedBodies)) {
        if (const auto *text = std::get_if<CPTextMessageBody>(&body); text && finds(text->text))
            return true;
        if (const auto *location = std::get_if<CPLocationMessageBody>(&body); location && finds(location->address))
            return true;
    }
    return false;
}
