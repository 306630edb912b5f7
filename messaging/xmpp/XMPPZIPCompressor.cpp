#include "messaging/xmpp/XMPPZIPCompressor.h"

namespace {

const char feature[] = "http://jabber.org/features/compress";
const char protocol[] = "http://jabber.org/protocol/compress";

}

XMPPElement XMPPZIPCompressor::generateCompressionRequest()
{
    return XMPPElement("compress", protocol).addText("method", "zlib");
}

bool XMPPZIPCompressor::isSupportCompressionNode(const XMPPElement &element)
{
    return element.is("compression", feature);
}

bool XMPPZIPCompressor::isSupportCompression(const XMPPElement &features)
{
    return std::ranges::any_of(features.child("compression", feature).childrenNamed("method"),
                               [](const XMPPElement &method) { return method.text == u"zlib"; });
}

bool XMPPZIPCompressor::isSetupCompressionSuccess(const XMPPElement &answer)
{
    return answer.is("compressed", protocol);
}

bool XMPPZIPCompressor::isSetupCompressionFailureReasonNode(const XMPPElement &answer)
{
    return answer.is("failure", protocol);
}

// A stream that could not be prepared fails at its first use.
XMPPZIPCompressor::XMPPZIPCompressor()
{
    inflateInit(&inflation);
    deflateInit(&deflation, Z_BEST_COMPRESSION);
}

XMPPZIPCompressor::~XMPPZIPCompressor()
{
    inflateEnd(&inflation);
    deflateEnd(&deflation);
}

std::optional<QByteArray> XMPPZIPCompressor::zip(QByteArrayView block)
{
    return run(deflation, deflate, Z_PARTIAL_FLUSH, block);
}

std::optional<QByteArray> XMPPZIPCompressor::unzip(QByteArrayView piece)
{
    return run(inflation, inflate, Z_SYNC_FLUSH, piece);
}

std::optional<QByteArray> XMPPZIPCompressor::run(z_stream &stream, int (*work)(z_stream *, int), int flush,
                                                 QByteArrayView input)
{
    stream.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(input.data()));
    stream.avail_in = input.size();
    QByteArray result;
    do {
        stream.next_out = reinterpret_cast<Bytef *>(output.data());
        stream.avail_out = output.size();
        const int outcome = work(&stream, flush);
        if (outcome != Z_OK && outcome != Z_STREAM_END && outcome != Z_BUF_ERROR)
            return {};
        result.append(output.constData(), output.size() - stream.avail_out);
    } while (stream.avail_out == 0);
    return stream.avail_in == 0 ? std::optional(result) : std::nullopt;
}
