/*
 * Holds the fixed list that pairs each emoji with its message code, and hands out the emoji alone
 * for the keyboard's grid.
 */
#include "app/chat/input/EmojiEmoticons.h"

const QList<EmojiEmoticons::Entry> &EmojiEmoticons::table()
{
    // Built at the first call and kept, so the returned reference stays valid. The 35 entries fill
    // cells 0 to 34 of DXFaceView, where three more fit before the send button.
    static const QList<Entry> entries{
        {"😊", "[):]"},  {"😃", "[:D]"},  {"😉", "[;)]"},  {"😮", "[:-o]"}, {"😋", "[:p]"},  {"😎", "[(H)]"}, {"😡", "[:@]"},
        {"😖", "[:s]"},  {"😳", "[:$]"},  {"😞", "[:(]"},  {"😭", "[:'(]"}, {"😐", "[:|]"},  {"😇", "[(a)]"}, {"😬", "[8o|]"},
        {"😆", "[8-|]"}, {"😱", "[+o(]"}, {"🎅", "[<o)]"}, {"😴", "[|-)]"}, {"😕", "[*-)]"}, {"😷", "[:-#]"}, {"😯", "[:-*]"},
        {"😏", "[^o)]"}, {"😑", "[8-)]"}, {"💖", "[(|)]"}, {"💔", "[(u)]"}, {"🌙", "[(S)]"}, {"🌟", "[(*)]"}, {"🌞", "[(#)]"},
        {"🌈", "[(R)]"}, {"😚", "[(})]"}, {"😍", "[({)]"}, {"💋", "[(k)]"}, {"🌹", "[(F)]"}, {"🍂", "[(W)]"}, {"👍", "[(D)]"},
    };
    return entries;
}

QStringList EmojiEmoticons::allEmoticons()
{
    QStringList emoticons;
    for (const Entry &entry : table())
        emoticons.append(entry.emoji);
    return emoticons;
}
