#pragma once

#include <QByteArray>
#include <QUrl>

#include <chrono>
#include <functional>

class QObject;

/// One POST to a web service of the classroom: over https, unless the host may be asked in the clear.
struct WebPost {
    struct Answer {
        int status = 0; // 0: no reply came
        QByteArray body;
        QString error;
    };

    /// The answer comes later, and only while the asker lives.
    void send(QObject *asker, std::function<void(const Answer &)> done) const;

    QUrl url;
    QByteArray body;
    QByteArray type = "application/x-www-form-urlencoded";
    std::chrono::milliseconds timeout = std::chrono::seconds(10);
};
