/*
 * Picks the delegate's signal by the kind of a chat message and sends it with plain text drawn
 * from the markup and a record of the sender.
 */
#include "classroom/ui/facade/BKChatEvent.h"

#include <QRegularExpression>

using BKConverter::textOf;

namespace {

QString textOr(const std::string &bytes, const char *unreadable)
{
    // textOf gives an empty string for bad UTF-8 as well as for no bytes, so bytes without text
    // mean unreadable ones.
    const QString text = textOf(bytes);
    return text.isEmpty() && !bytes.empty() ? unreadable : text;
}

QString lastSpan(const QString &text)
{
    static const QRegularExpression span("<span>(.*?)</span>",
                                         QRegularExpression::CaseInsensitiveOption
                                             | QRegularExpression::DotMatchesEverythingOption);
    QString last;
    // Each match replaces the last: spans holding a and b give b, and text without a span gives
    // nothing.
    for (const QRegularExpressionMatch &match : span.globalMatch(text))
        last = match.captured(1);
    return last;
}

}

void BKChatEvent::OnChatMessage(UserId sender, Text senderName, ChatKind kind, Text text, Text richText)
{
    const auto signal = kind == CHAT_PUBLIC ? &Delegate::didReceivePublicMessage
        : kind == CHAT_PANELIST             ? &Delegate::didReceivePanelistMessage
                                            : &Delegate::didReceivePrivateMessage;
    // A sender whom queryUserInfoByID does not find is described by id and name alone.
    tell(signal, BKChatMessage(lastSpan(textOr(text, "<span> </span>")), textOr(richText, "<SPAN> </SPAN>")),
         manager.queryUserInfoByID(sender).value_or(BKUserInfo{sender, textOf(senderName)}));
}
