#include "messaging/xmpp/StanzaReader.h"

namespace {

constexpr QByteArrayView literalOpening = "<![CDATA[";

bool isSpace(char byte) { return byte == ' ' || byte == '\n' || byte == '\r' || byte == '\t'; }

}

void StanzaReader::add(const QByteArray &bytes)
{
    buffer.remove(0, start);
    tagStart -= start;
    position -= start;
    start = 0;
    buffer += bytes;
}

StanzaReader::Event StanzaReader::next()
{
    while (position < buffer.size()) {
        if (position - start >= largestStanza)
            return {Event::TooLarge};
        if (auto event = step(buffer.at(position++))) {
            start = position;
            return std::move(*event);
        }
        if (place == Place::Text && depth == 0)
            start = position;
    }
    return {};
}

std::optional<StanzaReader::Event> StanzaReader::step(char byte)
{
    const auto sinceTagStart = [this] { return QByteArrayView(buffer).first(position).sliced(tagStart); };
    switch (place) {
    case Place::Text:
        if (byte == '<') {
            place = Place::Tag;
            tagStart = position - 1;
        } else if (depth <= 1 && !isSpace(byte)) {
            return Event{Event::Malformed};
        }
        break;
    case Place::Tag:
        if (buffer.at(tagStart + 1) == '!') {
            if (depth <= 1 || !literalOpening.startsWith(sinceTagStart()))
                return Event{Event::Malformed};
            if (sinceTagStart().size() == literalOpening.size())
                place = Place::Literal;
        } else if (byte == '"' || byte == '\'') {
            place = Place::Quoted;
            quote = byte;
        } else if (byte == '>') {
            place = Place::Text;
            return tagEnded();
        }
        break;
    case Place::Quoted:
        if (byte == quote)
            place = Place::Tag;
        break;
    case Place::Literal:
        if (sinceTagStart().endsWith("]]>"))
            place = Place::Text;
        break;
    }
    return {};
}

std::optional<StanzaReader::Event> StanzaReader::tagEnded()
{
    const char first = buffer.at(tagStart + 1);
    const bool isEmptyElement = buffer.at(position - 2) == '/';
    if (first == '?')
        return depth == 0 ? std::nullopt : std::optional(Event{Event::Malformed});
    if (depth == 0) {
        depth = 1;
        return parsed(Event::Opened, buffer.mid(start, position - 1 - start) + "/>");
    }
    depth += first == '/' ? -1 : isEmptyElement ? 0 : 1;
    if (depth == 0)
        return Event{Event::Closed};
    if (depth == 1)
        return parsed(Event::Stanza, buffer.mid(start, position - start));
    return {};
}

StanzaReader::Event StanzaReader::parsed(Event::Kind kind, const QByteArray &xml)
{
    QXmlStreamReader reader(xml);
    reader.addExtraNamespaceDeclarations(declarations);
    XMPPElement element = XMPPElement::read(reader);
    if (!element)
        return {Event::Malformed};
    if (kind == Event::Opened) {
        QXmlStreamReader opening(xml);
        opening.readNextStartElement();
        declarations = opening.namespaceDeclarations();
    }
    return {kind, std::move(element)};
}
