#include "messaging/config/DiscoveryDocument.h"

#include <QSet>
#include <QXmlStreamReader>

namespace {

// Lets read take each child that is the first of its name; it answers false for one that it does not know.
void readChildren(QXmlStreamReader &xml, auto read)
{
    QSet<QString> seen;
    while (xml.readNextStartElement()) {
        const QString name = xml.name().toString();
        if (seen.contains(name) || !read(name))
            xml.skipCurrentElement();
        seen << name;
    }
}

QString readText(QXmlStreamReader &xml) { return xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed(); }

CPHostModel readHost(QXmlStreamReader &xml)
{
    QVariantMap fields;
    readChildren(xml, [&](const QString &name) {
        if (const QString text = readText(xml); !text.isEmpty())
            fields.insert(name, text);
        return true;
    });
    return CPHostModel::fromDictionary(fields);
}

QList<CPHostModel> readHosts(QXmlStreamReader &xml)
{
    QList<CPHostModel> hosts;
    while (xml.readNextStartElement()) {
        if (xml.name() != u"host") {
            xml.skipCurrentElement();
            continue;
        }
        const CPHostModel host = readHost(xml);
        if (!host.hostName().isEmpty())
            hosts.append(host);
    }
    return hosts;
}

std::optional<QList<CPHostModel>> readSection(QXmlStreamReader &xml)
{
    std::optional<QList<CPHostModel>> hosts;
    readChildren(xml, [&](const QString &name) {
        if (name == "hosts")
            hosts = readHosts(xml);
        return name == "hosts";
    });
    return hosts;
}

DiscoveryDocument readRoot(QXmlStreamReader &xml)
{
    DiscoveryDocument document;
    readChildren(xml, [&](const QString &name) {
        if (const qsizetype type = QStringList{"resolver", "im", "rest"}.indexOf(name); type >= 0)
            document.hosts[type] = readSection(xml);
        else if (name == "file_version")
            document.fileVersion = readText(xml);
        else if (name == "valid_before")
            document.validBefore = readText(xml).toLongLong();
        else
            return false;
        return true;
    });
    return document;
}

}

std::variant<DiscoveryDocument, CPError> DiscoveryDocument::parse(const QByteArray &text)
{
    QXmlStreamReader xml(text);
    // Entities could blow a small document up, and they can only be declared before the root.
    while (!xml.atEnd() && !xml.isStartElement())
        if (xml.readNext() == QXmlStreamReader::DTD)
            xml.raiseError("a document type is not allowed");
    const bool isRoot = xml.isStartElement() && xml.name() == u"ebs";
    const DiscoveryDocument document = isRoot ? readRoot(xml) : DiscoveryDocument();
    // What breaks off or goes wrong after the part that we read is no document either.
    while (!xml.atEnd())
        xml.readNext();
    if (xml.hasError())
        return CPError(xml.error(), xml.errorString());
    if (!isRoot)
        return CPError(errors::InitFailure);
    return document;
}
