#include "messaging/xmpp/XMPPElement.h"

#include <QXmlStreamReader>

namespace {

XMPPElement stanza(const QString &name, const QString &type, const QString &to, const QString &id)
{
    XMPPElement stanza(name);
    for (const auto &[attribute, value] : {std::pair{"type", type}, {"to", to}, {"id", id}})
        if (!value.isEmpty())
            stanza.set(attribute, value);
    return stanza;
}

void escape(QString &xml, const QString &text, bool isAttribute)
{
    for (const QChar c : text) {
        const bool isSpacing = c == '\t' || c == '\n' || c == '\r';
        if (c == '<')
            xml += u"&lt;";
        else if (c == '>')
            xml += u"&gt;";
        else if (c == '&')
            xml += u"&amp;";
        else if (c == '"' && isAttribute)
            xml += u"&quot;";
        else if (c == '\r' || (isSpacing && isAttribute)) // a reader would turn them into other spacing
            xml += QString("&#%1;").arg(int(c.unicode()));
        else if ((c < ' ' && !isSpacing) || c.unicode() >= 0xfffe)
            xml += QChar::ReplacementCharacter;
        else
            xml += c;
    }
}

void writeAttribute(QString &xml, const QString &name, const QString &value)
{
    xml.append(' ').append(name).append(u"=\"");
    escape(xml, value, true);
    xml += '"';
}

void write(QString &xml, const XMPPElement &element, const QString &inherited)
{
    const QString &xmlns = element.xmlns.isEmpty() ? inherited : element.xmlns;
    xml.append('<').append(element.name);
    if (xmlns != inherited)
        writeAttribute(xml, "xmlns", xmlns);
    for (const auto &[name, value] : element.attributes)
        writeAttribute(xml, name, value);
    if (element.text.isEmpty() && element.children.isEmpty()) {
        xml += u"/>";
        return;
    }
    xml += '>';
    escape(xml, element.text, false);
    for (const XMPPElement &child : element.children)
        write(xml, child, xmlns);
    xml.append(u"</").append(element.name).append('>');
}

// What lies deeper is left out, not refused: anybody can send it, and the server would hand it out at every login.
constexpr int deepestNesting = 64;

XMPPElement readOpened(QXmlStreamReader &reader, int depth = 1)
{
    XMPPElement element(reader.name().toString(), reader.namespaceUri().toString());
    const QXmlStreamAttributes attributes = reader.attributes();
    for (const QXmlStreamAttribute &attribute : attributes)
        if (attribute.prefix().isEmpty() || attribute.prefix() == u"xml")
            element.attributes.emplaceBack(attribute.qualifiedName().toString(), attribute.value().toString());
    while (reader.readNext() != QXmlStreamReader::EndElement && !reader.hasError())
        if (reader.isStartElement() && depth == deepestNesting)
            reader.skipCurrentElement();
        else if (reader.isStartElement())
            element.children.append(readOpened(reader, depth + 1));
        else if (reader.isCharacters())
            element.text += reader.text();
    return element;
}

}

XMPPElement XMPPElement::message(const QString &type, const QString &to, const QString &id)
{
    return stanza("message", type, to, id);
}

XMPPElement XMPPElement::presence(const QString &type, const QString &to, const QString &id)
{
    return stanza("presence", type, to, id);
}

XMPPElement XMPPElement::iq(const QString &type, const QString &to, const QString &id)
{
    return stanza("iq", type, to, id);
}

XMPPElement XMPPElement::read(QXmlStreamReader &reader)
{
    if (!reader.readNextStartElement())
        return {};
    XMPPElement element = readOpened(reader);
    return reader.hasError() ? XMPPElement() : element;
}

XMPPElement XMPPElement::fromXml(const QByteArray &xml)
{
    QXmlStreamReader reader(xml);
    return read(reader);
}

QByteArray XMPPElement::toXml() const
{
    QString xml;
    write(xml, *this, QStringLiteral("jabber:client"));
    return xml.toUtf8();
}

XMPPElement &XMPPElement::set(const QString &attribute, const QString &value)
{
    const auto known = std::ranges::find(attributes, attribute, &std::pair<QString, QString>::first);
    if (known == attributes.end())
        attributes.emplaceBack(attribute, value);
    else
        known->second = value;
    return *this;
}

XMPPElement &XMPPElement::setText(const QString &text)
{
    this->text = text;
    return *this;
}

XMPPElement &XMPPElement::add(XMPPElement child)
{
    children.append(std::move(child));
    return *this;
}

XMPPElement &XMPPElement::addText(const QString &name, const QString &text)
{
    return add(XMPPElement(name).setText(text));
}

bool XMPPElement::is(QAnyStringView name, QAnyStringView xmlns) const
{
    return this->name == name && (xmlns.isEmpty() || this->xmlns == xmlns);
}

const XMPPElement &XMPPElement::child(QAnyStringView name, QAnyStringView xmlns) const
{
    static const XMPPElement missing;
    for (const XMPPElement &child : children)
        if (child.is(name, xmlns))
            return child;
    return missing;
}

QList<XMPPElement> XMPPElement::childrenNamed(QAnyStringView name, QAnyStringView xmlns) const
{
    QList<XMPPElement> named = children;
    named.removeIf([&](const XMPPElement &child) { return !child.is(name, xmlns); });
    return named;
}

QString XMPPElement::attribute(QAnyStringView name) const
{
    for (const auto &[known, value] : attributes)
        if (known == name)
            return value;
    return {};
}

bool XMPPElement::hasAttribute(QAnyStringView name) const
{
    return std::ranges::any_of(attributes, [&](const auto &attribute) { return attribute.first == name; });
}
