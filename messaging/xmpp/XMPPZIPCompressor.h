#pragma once

#include "messaging/xmpp/XMPPElement.h"

#include <zlib.h>

#include <optional>

/// The zlib of one stream, in both directions, and the words by which the two ends agree on it.
class XMPPZIPCompressor
{
public:
    static XMPPElement generateCompressionRequest();
    static bool isSupportCompressionNode(const XMPPElement &element);
    /// Whether the features of a stream offer zlib.
    static bool isSupportCompression(const XMPPElement &features);
    static bool isSetupCompressionSuccess(const XMPPElement &answer);
    static bool isSetupCompressionFailureReasonNode(const XMPPElement &answer);

    XMPPZIPCompressor();
    ~XMPPZIPCompressor();
    XMPPZIPCompressor(const XMPPZIPCompressor &) = delete;

    /// Nothing when zlib fails; the stream cannot go on then.
    [[nodiscard]] std::optional<QByteArray> zip(QByteArrayView block);
    /// A piece may unfold to a thousand times its size: give at most this much, and read the result before the next.
    static constexpr qsizetype pieceSize = 256;
    [[nodiscard]] std::optional<QByteArray> unzip(QByteArrayView piece);

private:
    std::optional<QByteArray> run(z_stream &stream, int (*work)(z_stream *, int), int flush, QByteArrayView input);

    z_stream inflation{}, deflation{};
    QByteArray output{102'400, Qt::Uninitialized};
};
