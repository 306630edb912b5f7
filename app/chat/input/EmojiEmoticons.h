#pragma once

#include <QStringList>

/// The emoji of the keyboard, in its order, each with the code that stands for it in a message.
struct EmojiEmoticons {
    struct Entry {
        QString emoji;
        QString code;
    };

    static const QList<Entry> &table();
    static QStringList allEmoticons();
};
