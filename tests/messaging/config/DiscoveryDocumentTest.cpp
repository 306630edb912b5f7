#include "messaging/config/DiscoveryDocument.h"

#include <gtest/gtest.h>

TEST(DiscoveryDocument, NamesTheServersOfEachType)
{
    const auto found = DiscoveryDocument::parse(R"(<?xml version="1.0"?><ebs><file_version>7</file_version>
        <valid_before>1700000000</valid_before><new><host/></new>
        <im><hosts><host><domain>im.example.com</domain><ip>192.0.2.1</ip><port>5222</port></host>
                   <host><port>5222</port></host></hosts></im>
        <rest><hosts><host><domain>rest.example.com</domain><protocol>HTTPS</protocol></host></hosts></rest></ebs>)");
    const auto &document = std::get<DiscoveryDocument>(found);
    EXPECT_EQ(document.fileVersion, "7");
    EXPECT_EQ(document.validBefore, 1700000000);
    ASSERT_EQ(document.hosts[int(ServerType::IM)].value().size(), 1);
    EXPECT_EQ(document.hosts[int(ServerType::IM)].value()[0].hostName(), "192.0.2.1");
    EXPECT_EQ(document.hosts[int(ServerType::IM)].value()[0].port, "5222");
    EXPECT_EQ(document.hosts[int(ServerType::REST)].value()[0].serverPath(), "https://rest.example.com");
    EXPECT_FALSE(document.hosts[int(ServerType::Resolver)]);
}

TEST(DiscoveryDocument, RefusesWhatIsNone)
{
    const QByteArray nested = QByteArray("<x>").repeated(100'000);
    const QByteArray entity = R"(<!DOCTYPE x [<!ENTITY a "b">]><ebs><file_version>&a;</file_version></ebs>)";
    for (const QByteArray &text : {QByteArray(), QByteArray("<html></html>"), QByteArray("<ebs><im>"), "<ebs>" + nested,
                                   QByteArray("<ebs/><ebs/>"), entity})
        EXPECT_TRUE(std::holds_alternative<CPError>(DiscoveryDocument::parse(text))) << text.left(80).data();
}
