/*
 * Packs and unpacks whole byte arrays in memory with zlib. The public functions choose a format, a
 * level and what becomes of empty data, then hand over to pack or unpack. Both lay a z_stream over
 * the caller's bytes, have drain run it piece by piece into a growing result, and release zlib's
 * state through a guard on every way out.
 */
#include "messaging/base/Compression.h"

#include "messaging/base/CPLogServer.h"

#include <QScopeGuard>

#define ZLIB_CONST
#include <zlib.h>

namespace compression {
namespace {

// zlib takes the format from the size of its window.
enum Format { Zlib = MAX_WBITS, Gzip = MAX_WBITS + 16, Either = MAX_WBITS + 32 };

// The stream borrows the bytes, so data must outlive it. It is returned before any Init call,
// since zlib's state then keeps the address of its stream.
z_stream reading(const QByteArray &data)
{
    z_stream stream{};
    stream.next_in = reinterpret_cast<const Bytef *>(data.constData());
    stream.avail_in = uInt(data.size());
    return stream;
}

// Takes steps until one is the last or the result has grown beyond the limit; answers zlib's last word.
int drain(z_stream &stream, int (*step)(z_streamp, int), int flush, QByteArray &result, qsizetype limit)
{
    int status = Z_OK;
    while (status == Z_OK) {
        Bytef piece[16384];
        stream.next_out = piece;
        stream.avail_out = sizeof piece;
        status = step(&stream, flush);
        result.append(reinterpret_cast<const char *>(piece), sizeof piece - stream.avail_out);
        // Tested after each piece, the last one too: a result of exactly the limit passes, and one
        // beyond it is dropped as a whole.
        if (result.size() > limit)
            return Z_MEM_ERROR;
    }
    return status;
}

QByteArray pack(const QByteArray &data, Format format, int level)
{
    z_stream stream = reading(data);
    // This also runs when the Init call fails; on a stream without state it merely returns an
    // error code.
    const auto end = qScopeGuard([&] { deflateEnd(&stream); });
    QByteArray result;
    // With settings that are right, packing fails only for want of memory.
    if (deflateInit2(&stream, level, Z_DEFLATED, format, 8, Z_DEFAULT_STRATEGY) != Z_OK
        || drain(stream, deflate, Z_FINISH, result, deflateBound(&stream, data.size())) != Z_STREAM_END)
        qBadAlloc();
    return result;
}

std::optional<QByteArray> unpack(const QByteArray &data, Format format)
{
    z_stream stream = reading(data);
    const auto end = qScopeGuard([&] { inflateEnd(&stream); });
    QByteArray result;
    int status = inflateInit2(&stream, format);
    if (status == Z_OK)
        status = drain(stream, inflate, Z_NO_FLUSH, result, mostInflatedBytes);
    // Only the end mark of the stream counts as success. Input that is cut short leaves inflate
    // without progress, which ends drain with Z_BUF_ERROR.
    if (status == Z_STREAM_END)
        return result;
    qCWarning(chirpa, "inflate: ret != Z_OK %d", status);
    return {};
}

}

QByteArray cp_gz_compressedDataWithData(const QByteArray &data) { return pack(data, Zlib, Z_DEFAULT_COMPRESSION); }

std::optional<QByteArray> cp_gz_dataWithCompressedData(const QByteArray &stream) { return unpack(stream, Zlib); }

QByteArray cp_zlibDeflate(const QByteArray &data)
{
    return data.isEmpty() ? data : pack(data, Zlib, Z_BEST_COMPRESSION);
}

std::optional<QByteArray> cp_zlibInflate(const QByteArray &stream)
{
    return stream.isEmpty() ? stream : unpack(stream, Zlib);
}

QByteArray cp_gzipDeflate(const QByteArray &data)
{
    return data.isEmpty() ? data : pack(data, Gzip, Z_DEFAULT_COMPRESSION);
}

std::optional<QByteArray> cp_gzipInflate(const QByteArray &stream)
{
    // Either lets zlib tell the format by the header.
    return stream.isEmpty() ? stream : unpack(stream, Either);
}

}
