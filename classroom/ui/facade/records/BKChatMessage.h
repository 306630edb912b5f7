#pragma once

#include <QString>

/// A chat message, received or to be sent. Both of its texts lose their entities when they are set.
class BKChatMessage
{
public:
    BKChatMessage() = default;
    BKChatMessage(const QString &text, const QString &richText)
        : plain(escapedString(text)), rich(escapedString(richText))
    {
    }

    /// Null in a received message whose text could not be found.
    [[nodiscard]] const QString &text() const { return plain; }
    void setText(const QString &text) { plain = escapedString(text); }
    /// Somebody else's markup: never show it as such.
    [[nodiscard]] const QString &richText() const { return rich; }
    void setRichText(const QString &text) { rich = escapedString(text); }

    [[nodiscard]] static QString escapedString(QString text);

private:
    QString plain, rich;
};
