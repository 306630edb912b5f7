#pragma once

#include <QString>

/// On the wire and in the store a text holds a code such as "[:D]" for each emoji of the keyboard.
struct ConvertToCommonEmoticonsHelper {
    /// For sending.
    [[nodiscard]] static QString convertToCommonEmoticons(QString text);
    /// For showing.
    [[nodiscard]] static QString convertToSystemEmoticons(QString text);
};
