#pragma once

#include <QString>

/// Makes Latin keys of Chinese names, to sort them by. Any thread may call.
class ChineseToPinyin
{
public:
    /// "Tom张" gives "TOMZHANG". What is neither ASCII nor a character of GB2312 adds nothing; a name of which nothing
    /// is left gets a key that begins with "#". Only the empty name has the empty key.
    static QString pinyinFromChineseString(const QString &name);

    /// The syllable of the character at row x 100 + cell of GB2312; empty where there is none.
    static QLatin1String pinyinForGbCode(int code);

    /// The capital letter that the name begins with, or "#". It knows traditional characters too.
    static QChar sortSectionTitle(const QString &name);
};
