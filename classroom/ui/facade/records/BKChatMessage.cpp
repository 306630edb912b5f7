#include "classroom/ui/facade/records/BKChatMessage.h"

QString BKChatMessage::escapedString(QString text)
{
    // The ampersand comes first: peers escape some characters twice.
    static constexpr std::pair<const char *, const char *> steps[] = {
        {"&amp;", "&"}, {"&nbsp;", " "},  {"&#47;", "/"},    {"&#92;", "\\"},
        {"&#39;", "'"}, {"&quot;", "\""}, {"<br>", " \r\n"},
    };
    for (const auto &[entity, character] : steps)
        text.replace(QLatin1String(entity), QLatin1String(character));
    return text;
}
