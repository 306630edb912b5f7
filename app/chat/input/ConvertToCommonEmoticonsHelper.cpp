/*
 * Goes through the emoji table pair by pair, replacing each match throughout the text, in one
 * direction or the other; without a '[' convertToSystemEmoticons() skips the table.
 */
#include "app/chat/input/ConvertToCommonEmoticonsHelper.h"

#include "app/chat/input/EmojiEmoticons.h"

QString ConvertToCommonEmoticonsHelper::convertToCommonEmoticons(QString text)
{
    for (const auto &[emoji, code] : EmojiEmoticons::table())
        text.replace(emoji, code);
    return text;
}

QString ConvertToCommonEmoticonsHelper::convertToSystemEmoticons(QString text)
{
    if (text.contains('['))
        for (const auto &[emoji, code] : EmojiEmoticons::table())
            text.replace(code, emoji);
    return text;
}
