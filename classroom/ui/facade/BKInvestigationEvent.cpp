/*
 * Reshapes answer card events for the delegate: items become a map from id to text, results a list
 * of counts with their correctness. Publications and results of a card that is neither single nor
 * multi are dropped.
 */
#include "classroom/ui/facade/BKInvestigationEvent.h"

#include "classroom/base/LogWrapper.h"

namespace {

bool isKnown(CardType type) { return type == CARD_SINGLE || type == CARD_MULTI; }

}

void BKInvestigationEvent::OnCardPublish(CardType type, const std::vector<CardItem> &items, std::int32_t)
{
    QMap<QString, QString> texts;
    for (const CardItem &item : items) {
        UC_LOG(Info, "aa=" << qint32(item.id) << ", length=" << item.text.size());
        // The key is the id in decimal, so the map sorts 10 before 2, and a repeated id keeps its
        // last text.
        texts[QString::number(qint32(item.id))] = BKConverter::textOf(item.text);
    }
    if (isKnown(type))
        tell(&Delegate::didOnCardPublish, texts, BKCardType(type));
}

void BKInvestigationEvent::OnCardPublishResult(CardType type, std::uint32_t submissions,
                                               const std::vector<CardItemResult> &results)
{
    const auto row = [](CardItemResult result) { return BKCardAnswerInfo{qint32(result.count), result.isCorrect}; };
    if (isKnown(type))
        tell(&Delegate::didOnCardResultPublish, BKConverter::convertAll(results, row), BKCardType(type), submissions);
}

void BKInvestigationEvent::OnCardSubmit(UserId user, const std::vector<std::uint32_t> &itemIds)
{
    // The range constructor converts each unsigned id to qint32.
    tell(&Delegate::didOnCardSubmit, QList<qint32>(itemIds.begin(), itemIds.end()), user);
}
