#pragma once

#include "classroom/base/TextUtils.h"

#include <concepts>
#include <memory>
#include <vector>

class TiXmlNode;
class TiXmlElement;
class TiXmlDocument;

/// An XML message on its way out. Whatever a text holds, it stays a text.
///
///     XmlElement("ems").attribute("type", "muteChat").attribute("on", 1).child(XmlElement("a").cdata(text)).print()
class XmlElement
{
public:
    explicit XmlElement(const char *name);
    XmlElement(XmlElement &&) noexcept;
    ~XmlElement();

    XmlElement &attribute(const char *name, std::string_view value);
    /// In decimal, signed or not as its type says; a bool as "true" or "false".
    template <std::integral Number>
    XmlElement &attribute(const char *name, Number value)
    {
        if constexpr (std::same_as<Number, bool>)
            return attribute(name, value ? "true" : "false");
        else
            return attribute(name, std::to_string(value));
    }
    XmlElement &text(std::string_view text);
    XmlElement &cdata(std::string_view text);
    XmlElement &child(const XmlElement &child);

    /// As peers know it: four blanks, line feeds, a CDATA section on a line of its own.
    [[nodiscard]] std::string print() const;
    [[nodiscard]] std::string printDeclared(const char *encoding = "utf-8") const
    {
        return declaration(encoding) + print();
    }
    [[nodiscard]] static std::string declaration(const char *encoding = "utf-8");

private:
    std::unique_ptr<TiXmlElement> element;
};

/// An element of an XmlDocument, or none: then it is false, and all that one asks of it is empty, 0 or false.
class XmlView
{
public:
    XmlView() = default;
    explicit operator bool() const { return node; }

    /// Without a name, of any name.
    [[nodiscard]] XmlView child(const char *name = nullptr) const;
    [[nodiscard]] std::vector<XmlView> children(const char *name = nullptr) const;
    [[nodiscard]] std::string name() const;
    /// Its own texts and CDATA sections, joined.
    [[nodiscard]] std::string text() const;

    [[nodiscard]] bool has(const char *attribute) const;
    [[nodiscard]] std::string attribute(const char *name) const;
    [[nodiscard]] bool flag(const char *name) const; // "true" or "TRUE"
    template <std::integral Number = std::int32_t>
    [[nodiscard]] Number number(const char *name, Number missing = 0) const
    {
        return has(name) ? Number(LeadingNumber(attribute(name))) : missing;
    }

    [[nodiscard]] std::string print() const;

protected:
    explicit XmlView(const TiXmlNode *node) : node(node) {}

    const TiXmlNode *node = nullptr;
};

/// XML from outside; its children are the elements at its top. One that is damaged anywhere is false and has none.
///
///     const XmlDocument document(data);
///     if (const XmlView ems = document.child("ems")) ...
class XmlDocument : public XmlView
{
public:
    explicit XmlDocument(std::string_view text);
    ~XmlDocument();

    [[nodiscard]] std::string error() const;

private:
    const std::unique_ptr<TiXmlDocument> document;
};

/// For documents that are put together by hand.
[[nodiscard]] std::string EscapeXml(std::string_view text);
[[nodiscard]] std::string CdataSection(std::string_view text);
