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

    /// The address of a film or recording on the service.
    QString served(const QString &path, const QByteArray &bytes)
    {
        service.serve(path, [=](const service::Request &request) {
            const qint64 from = request.headers["range"].section('=', 1).section('-', 0, 0).toLongLong();
            const QString range = QString("bytes %1-%2/%3").arg(from).arg(bytes.size() - 1).arg(bytes.size());
            return service::Response{206, bytes.sliced(from), "video/any", range.toUtf8()};
        });
        return service.address() + path;
    }

    static inline QTemporaryDir home; // outlives the settings, which write themselves at the very end
    LocalService service;
    Window window;
};
