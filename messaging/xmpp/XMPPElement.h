#pragma once

#include "messaging/xmpp/XMPPJID.h"

#include <QList>

class QXmlStreamReader;

/// A stanza, or a part of one. It is written in one expression, and read without a check at every step, because what
/// is missing is an element without a name:
///
///     XMPPElement::iq("get", room).add(XMPPElement("query", owner).addText("reason", reason));
///     answer.child("query", owner).child("item").attribute("role");
class XMPPElement
{
public:
    XMPPElement() = default;
    /// Without a namespace it has its parent's. What was read knows its namespace in either case.
    explicit XMPPElement(const QString &name, const QString &xmlns = {}) : name(name), xmlns(xmlns) {}

    /// What is empty is left out.
    static XMPPElement message(const QString &type, const QString &to = {}, const QString &id = {});
    static XMPPElement presence(const QString &type = {}, const QString &to = {}, const QString &id = {});
    static XMPPElement iq(const QString &type, const QString &to = {}, const QString &id = {});

    /// The next element of the reader, which must not nest without limit; without a name when it is not well-formed.
    static XMPPElement read(QXmlStreamReader &reader);
    static XMPPElement fromXml(const QByteArray &xml);
    /// Compact, in UTF-8. Characters that XML cannot carry become U+FFFD.
    QByteArray toXml() const;

    XMPPElement &set(const QString &attribute, const QString &value);
    XMPPElement &setText(const QString &text);
    XMPPElement &add(XMPPElement child);
    /// Adds <name>text</name>.
    XMPPElement &addText(const QString &name, const QString &text);

    explicit operator bool() const { return !name.isEmpty(); }
    /// Here and below, no namespace stands for any.
    bool is(QAnyStringView name, QAnyStringView xmlns = {}) const;
    const XMPPElement &child(QAnyStringView name, QAnyStringView xmlns = {}) const;
    bool has(QAnyStringView name, QAnyStringView xmlns = {}) const { return bool(child(name, xmlns)); }
    QList<XMPPElement> childrenNamed(QAnyStringView name, QAnyStringView xmlns = {}) const;

    QString attribute(QAnyStringView name) const;
    bool hasAttribute(QAnyStringView name) const;
    QString id() const { return attribute("id"); }
    QString type() const { return attribute("type"); }
    XMPPJID from() const { return XMPPJID(attribute("from")); }
    XMPPJID to() const { return XMPPJID(attribute("to")); }

    QString name, xmlns, text;
    QList<std::pair<QString, QString>> attributes;
    QList<XMPPElement> children;
};
