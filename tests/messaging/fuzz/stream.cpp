#include "messaging/xmpp/StanzaReader.h"
#include "messaging/xmpp/XMPPZIPCompressor.h"
#include "tests/support/Fuzz.h"

#include <cstdlib>

namespace {

const QByteArray seed =
    "<?xml version='1.0'?><stream:stream xmlns='jabber:client' xmlns:stream='s'> <stream:features/>"
    "<message from='Ä@b/c' to=\"x>y\" xml:lang='zh'><body>你&amp;&#x597d;<![CDATA[<a>]]></body><x xmlns='y'><z/></x>"
    "</message><!DOCTYPE a [<!ENTITY b 'c'>]></stream:stream>";

QList<QByteArray> stanzasOf(const QByteArray &bytes, qsizetype pieceSize)
{
    QList<QByteArray> stanzas;
    StanzaReader reader;
    for (qsizetype at = 0; at < bytes.size(); at += pieceSize) {
        reader.add(bytes.mid(at, pieceSize));
        for (auto event = reader.next(); event.kind != event.NeedsMore; event = reader.next()) {
            if (event.kind != event.Opened && event.kind != event.Stanza)
                return stanzas;
            stanzas << event.element.toXml() + event.element.from().full().toUtf8();
        }
    }
    return stanzas;
}

// Where the network cuts the bytes must not change what they mean.
void readStream(std::string_view input)
{
    const QByteArray bytes(input.data(), input.size());
    if (stanzasOf(bytes, 1 << 20) != stanzasOf(bytes, 1 + bytes.size() % 7))
        std::abort();
}

void readCompressed(std::string_view input)
{
    if (const auto bytes = XMPPZIPCompressor().unzip(input.substr(0, XMPPZIPCompressor::pieceSize)))
        stanzasOf(*bytes, 1 << 20);
}

const FuzzTarget plain("stream", readStream, {seed.toStdString()});
const FuzzTarget compressed("compressedStream", readCompressed, {XMPPZIPCompressor().zip(seed)->toStdString()});

}
