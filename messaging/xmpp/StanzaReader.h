#pragma once

#include "messaging/xmpp/XMPPElement.h"

#include <QXmlStreamReader>

/// Cuts the bytes of one stream into its stanzas. A stanza is parsed only when it is whole and within bounds, and what
/// a stream must not hold (a document type with its entities, comments) never reaches the parser.
class StanzaReader
{
public:
    /// With the spaces before it.
    static constexpr qsizetype largestStanza = 4 << 20;

    struct Event {
        enum Kind { NeedsMore, Opened, Stanza, Closed, Malformed, TooLarge };
        Kind kind = NeedsMore;
        /// The stanza; of an opening the stream's tag.
        XMPPElement element = {};
    };

    /// Take the events of what was added before adding much more. After the last three kinds the reader is of no use.
    void add(const QByteArray &bytes);
    [[nodiscard]] Event next();

private:
    enum class Place { Text, Tag, Quoted, Literal };

    std::optional<Event> step(char byte);
    std::optional<Event> tagEnded();
    Event parsed(Event::Kind kind, const QByteArray &xml);

    QByteArray buffer;
    /// Where the present stanza and the present tag begin, and how far the buffer has been looked at.
    qsizetype start = 0, tagStart = 0, position = 0;
    Place place = Place::Text;
    char quote = 0;
    /// 1 between stanzas.
    int depth = 0;
    QXmlStreamNamespaceDeclarations declarations;
};
