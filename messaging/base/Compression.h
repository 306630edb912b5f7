#pragma once

#include <QByteArray>

#include <optional>

/// zlib and gzip streams in memory. Unpacking answers nothing for a stream that is damaged, cut short, or that holds
/// more than mostInflatedBytes.
namespace compression {

inline constexpr qsizetype mostInflatedBytes = 64 << 20;

/// Despite their names these two speak zlib, not gzip. Empty data has a stream too.
[[nodiscard]] QByteArray cp_gz_compressedDataWithData(const QByteArray &data);
[[nodiscard]] std::optional<QByteArray> cp_gz_dataWithCompressedData(const QByteArray &stream);

/// These four leave empty data as it is. cp_gzipInflate reads both formats.
[[nodiscard]] QByteArray cp_zlibDeflate(const QByteArray &data);
[[nodiscard]] std::optional<QByteArray> cp_zlibInflate(const QByteArray &stream);
[[nodiscard]] QByteArray cp_gzipDeflate(const QByteArray &data);
[[nodiscard]] std::optional<QByteArray> cp_gzipInflate(const QByteArray &stream);

}
