#pragma once

#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"
#include "tests/messaging/calls/Party.h"

#include <QTemporaryDir>

/// Two students at the local service with its chat server, STUN server and relay.
class Calling : public testing::Test
{
protected:
    Calling()
    {
        folders::setRoot(home.path());
        EXPECT_EQ(service.startChat(), std::nullopt);
        EXPECT_EQ(service.startCalls(), std::nullopt);
        service.configureClient();
        CPConfigManager::shareManager().sdkConfig = CPSDKConfigModel::load();
        CPConfigManager::shareManager().appkey = configuration::text("messagingAppKey");
        rain.logIn();
        ming.logIn();
    }

    void ring(CPCallType type = CPCallType::Voice)
    {
        ASSERT_EQ(rain.call(ming.name, type), 0);
        ASSERT_TRUE(rain.tells("5"));
        ASSERT_TRUE(ming.tells("5"));
    }

    void talk(CPCallType type = CPCallType::Voice)
    {
        ASSERT_NO_FATAL_FAILURE(ring(type));
        ming.answer();
        ASSERT_TRUE(rain.tells("6"));
        ASSERT_TRUE(ming.tells("6"));
    }

    /// After a break of the line.
    static void comeBack(Party &party)
    {
        CPConfigManager::shareManager().loginInfo = party.login;
        party.link.events.clear();
        party.link.tryReconnect();
        EXPECT_TRUE(party.link.tells("reconnect"));
    }

    void hangUp()
    {
        rain.end();
        ASSERT_TRUE(rain.tells("0/3"));
        ASSERT_TRUE(ming.tells("0/3"));
        ASSERT_TRUE(waitFor([&] { return rain.sound->openDevices + ming.sound->openDevices == 0; }));
    }

    void expectTheNextCallToWork()
    {
        ASSERT_NO_FATAL_FAILURE(talk());
        hangUp();
    }

    QTemporaryDir home;
    LocalService service;
    Party rain{"stu10001", 440}, ming{"stu10002", 700};
};
