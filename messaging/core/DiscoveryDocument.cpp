#include "messaging/core/DiscoveryDocument.h"

#include <QXmlStreamReader>

namespace {

CPHostModel readHost(QXmlStreamReader &xml)
{
    CPHostModel host;
    while (xml.readNextStartElement()) {
        const QString name = xml.name().toString();
        const QString text = xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed();
        if (text.isEmpty())
            continue;
        for (auto &[field, value] : {std::pair{"domain", &host.domain}, {"ip", &host.ip}, {"port", &host.port},
                                     {"protocol", &host.protocol}})
            if (name == field)
                *value = text;
    }
    return host;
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

QList<CPHostModel> readSection(QXmlStreamReader &xml)
{
    QList<CPHostModel> hosts;
    while (xml.readNextStartElement()) {
        if (xml.name() == u"hosts")
            hosts += readHosts(xml);
        else
            xml.skipCurrentElement();
    }
    return hosts;
}

}

std::variant<DiscoveryDocument, CPError> DiscoveryDocument::parse(const QByteArray &text)
{
    QXmlStreamReader xml(text);
    DiscoveryDocument document;
    // Entities could blow a small document up, and they can only be declared before the root.
    while (!xml.atEnd() && !xml.isStartElement())
        if (xml.readNext() == QXmlStreamReader::DTD)
            xml.raiseError("a document type is not allowed");
    const bool isRoot = xml.isStartElement() && xml.name() == u"ebs";
    while (isRoot && xml.readNextStartElement()) {
        const QString name = xml.name().toString();
        if (const qsizetype type = QStringList{"resolver", "im", "rest"}.indexOf(name); type >= 0)
            document.hosts[type] = readSection(xml);
        else if (name == "file_version")
            document.fileVersion = xml.readElementText();
        else if (name == "valid_before")
            document.validBefore = xml.readElementText().toLongLong();
        else
            xml.skipCurrentElement();
    }
    if (xml.hasError())
        return CPError(xml.error(), xml.errorString());
    if (!isRoot)
        return CPError(errors::InitFailure);
    return document;
}
