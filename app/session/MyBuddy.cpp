/*
 * Turns the service's JSON list into friends and back, keeping the first entry for each user code.
 */
#include "app/session/MyBuddy.h"

#include <QJsonArray>
#include <QSet>

QList<MyBuddy> MyBuddy::listFrom(const QJsonValue &detail)
{
    QList<MyBuddy> buddies;
    QSet<QString> seen;
    for (const QJsonValue &value : detail.toArray()) {
        // Going through QVariant makes text of numbers too: an id of 42 becomes "42". An element
        // that is no object turns into an empty one and is skipped below.
        const QJsonObject entry = value.toObject();
        // A name of blanks is none.
        const auto at = [&](const char *key) { return entry[QLatin1String(key)].toVariant().toString().trimmed(); };
        if (const QString code = at("user_code"); !entry.isEmpty() && !seen.contains(code)) {
            seen << code;
            buddies << MyBuddy{at("friend_id"), code, at("nickname"), at("full_name"), at("note_name"), at("picture")};
        }
    }
    return buddies;
}

QJsonObject MyBuddy::entry() const
{
    // The keys must match those that listFrom() reads.
    return {{"friend_id", friend_id}, {"user_code", user_code}, {"nickname", nickname},
            {"full_name", fullname},  {"note_name", note_name}, {"picture", picture}};
}
