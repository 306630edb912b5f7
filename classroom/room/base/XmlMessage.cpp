/*
 * Wraps TinyXML for building messages and for reading them. XmlElement grows a tree by chained
 * calls and prints it, while XmlDocument parses a text and XmlView walks it. A view without a node
 * answers with empty results, so a chain of lookups needs only one check at its end.
 */
#include "classroom/room/base/XmlMessage.h"

#include "classroom/base/Xml.h"

namespace {

// No section can hold "]]>", so one ends in the middle of it.
std::vector<std::string> cdataPieces(std::string_view text)
{
    std::vector<std::string> pieces;
    // Each cut falls after the two brackets, so "a]]>b" becomes "a]]" and ">b", and neither piece
    // holds the full end mark.
    for (std::size_t end; (end = text.find("]]>")) != text.npos; text.remove_prefix(end + 2))
        pieces.emplace_back(text.substr(0, end + 2));
    // The rest is added even when it is empty, so an empty text still makes one section.
    pieces.emplace_back(text);
    return pieces;
}

std::string printed(const TiXmlNode &node)
{
    TiXmlPrinter printer;
    node.Accept(&printer);
    return printer.Str();
}

} // namespace

std::string EscapeXml(std::string_view text)
{
    std::string escaped;
    TiXmlBase::EncodeString(std::string(text), &escaped);
    return escaped;
}

std::string CdataSection(std::string_view text)
{
    std::string sections;
    // For "a]]>b" this gives "<![CDATA[a]]]]><![CDATA[>b]]>", which a parser joins to the same
    // text again.
    for (const std::string &piece : cdataPieces(text))
        sections += "<![CDATA[" + piece + "]]>";
    return sections;
}

// Writing

XmlElement::XmlElement(const char *name) : element(std::make_unique<TiXmlElement>(name)) {}
XmlElement::XmlElement(XmlElement &&) noexcept = default;
XmlElement::~XmlElement() = default;

XmlElement &XmlElement::attribute(const char *name, std::string_view value)
{
    element->SetAttribute(std::string(name), std::string(value));
    return *this;
}

XmlElement &XmlElement::text(std::string_view text)
{
    element->InsertEndChild(TiXmlText(std::string(text)));
    return *this;
}

XmlElement &XmlElement::cdata(std::string_view text)
{
    // InsertEndChild stores a copy and returns it, so the CDATA mark has to be set on the returned
    // node.
    for (const std::string &piece : cdataPieces(text))
        element->InsertEndChild(TiXmlText(piece))->ToText()->SetCDATA(true);
    return *this;
}

XmlElement &XmlElement::child(const XmlElement &child)
{
    // The child is copied, and what is added to it afterwards does not appear here.
    element->InsertEndChild(*child.element);
    return *this;
}

std::string XmlElement::print() const { return printed(*element); }

std::string XmlElement::declaration(const char *encoding) { return printed(TiXmlDeclaration("1.0", encoding, "")); }

// Reading

XmlView XmlView::child(const char *name) const
{
    if (!node)
        return {};
    // A null name means the first child element of any name; text and comments are passed over.
    return XmlView(name ? node->FirstChildElement(name) : node->FirstChildElement());
}

std::vector<XmlView> XmlView::children(const char *name) const
{
    std::vector<XmlView> found;
    // The walk starts at the first child element, and without a node child() is empty and the loop
    // does not run.
    for (const TiXmlNode *each = child().node; each; each = each->NextSiblingElement())
        if (!name || each->ValueStr() == name)
            found.push_back(XmlView(each));
    return found;
}

std::string XmlView::name() const { return node ? node->ValueStr() : ""; }

std::string XmlView::text() const
{
    std::string joined;
    // Text may lie in several nodes, as cdata() writes it, so all direct ones are joined; text
    // inside child elements is left out.
    for (const TiXmlNode *each = node ? node->FirstChild() : nullptr; each; each = each->NextSibling())
        if (each->ToText())
            joined += each->ValueStr();
    return joined;
}

bool XmlView::has(const char *attribute) const
{
    // A document node is no element, so ToElement() must be checked before attributes are read.
    return node && node->ToElement() && node->ToElement()->Attribute(attribute);
}

// A missing attribute looks like an empty one here; has() tells them apart.
std::string XmlView::attribute(const char *name) const { return has(name) ? node->ToElement()->Attribute(name) : ""; }

bool XmlView::flag(const char *name) const
{
    const std::string value = attribute(name);
    // Only these two spellings count, so "True" and "1" are false.
    return value == "true" || value == "TRUE";
}

std::string XmlView::print() const { return node ? printed(*node) : ""; }

XmlDocument::XmlDocument(std::string_view text) : document(std::make_unique<TiXmlDocument>())
{
    // After a failed parse the node stays unset and the document reads as empty. Views point into
    // the tree owned here and must not outlive it.
    if (parseXml(*document, text))
        node = document.get();
}

XmlDocument::~XmlDocument() = default;

std::string XmlDocument::error() const { return document->ErrorDesc(); }
