#pragma once

#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/NetworkState.h"
#include "platform/ui/screens/Window.h"
#include "service/LocalService.h"

#include <gmock/gmock.h>

#include <QTemporaryDir>
#include <QTest>

/// A test of the client in a window, with a home and a service of its own.
class AppTest : public testing::Test
{
protected:
    AppTest()
    {
        folders::setRoot(home.path());
        NetworkState::instance().setKind(NetworkState::Kind::Wifi);
        for (const char *host : {"api", "upload", "socket"})
            configuration::set(host, service.address());
    }

    static inline QTemporaryDir home; // outlives the settings, which write themselves at the very end
    LocalService service;
    Window window;
};
