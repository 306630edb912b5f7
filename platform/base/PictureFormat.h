#pragma once

#include <QByteArray>

/// What a picture from outside is by its first 12 bytes: "png", "jpeg", "gif" or "webp"; empty for anything else, which
/// must not be decoded. Left to guess, Qt reads SVG too, and that opens the files that it names.
[[nodiscard]] QByteArray pictureFormat(const QByteArray &head);
