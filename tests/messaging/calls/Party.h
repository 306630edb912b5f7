#pragma once

#include "media/conversions.h"
#include "messaging/base/Shared.h"
#include "messaging/calls/CPCallManager.h"
#include "messaging/config/CPUsernameConverter.h"
#include "tests/messaging/calls/paths/Room.h"
#include "tests/messaging/xmpp/ObservedLink.h"

#include <QImage>

/// Somebody who calls and is called, on a link of their own, and what their call manager has told.
struct Party {
    explicit Party(const QString &name, double hertz = 440) : name(name), sound(std::make_shared<Room>(hertz))
    {
        calls.setSound(sound);
        ticks.callOnTimeout([this, due = std::chrono::steady_clock::now()]() mutable {
            // A machine too busy to make up for what it missed would do nothing else.
            const auto now = std::chrono::steady_clock::now();
            for (due = std::max(due, now - 100ms); due < now; due += 10ms)
                sound->tick();
        });
        ticks.start(10ms);
        QObject::connect(&calls, &CPCallManager::callSessionStatusChanged, &link.listener,
                         [this](const CPCallSession &changed, CPCallReason reason, const CPOutcome &error) {
                             session = changed;
                             told << word(QString::number(int(changed.status)), int(reason), error);
                         });
        QObject::connect(&calls, &CPCallManager::callSessionNetWorkStatusChanged, &link.listener,
                         [this](const auto &, int reason, const auto &error) { told << word("net", reason, error); });
        QObject::connect(
            &calls, &CPCallManager::callSessionDataStatusChanged, &link.listener,
            [this](const auto &, CPCallDataStatus status) { told << QString("data %1").arg(int(status)); });
    }

    /// Every link writes its login into the one configuration.
    void logIn()
    {
        CPConfigManager &config = CPConfigManager::shareManager();
        const CPLoginInfo before = config.loginInfo();
        EXPECT_EQ(link.logIn(address(), "im-" + name.mid(3)), 0);
        login = config.loginInfo();
        config.loginInfo = before;
    }

    QString address() const { return CPUsernameConverter::username2Key(name).toLower(); }

    /// The code of the error, 0 when the call is placed.
    qint64 call(const QString &callee, CPCallType type = CPCallType::Voice, unsigned timeout = 50)
    {
        const auto placed = type == CPCallType::Video ? calls.asyncMakeVideoCall(callee, timeout)
                                                      : calls.asyncMakeVoiceCall(callee, timeout);
        if (const auto *error = std::get_if<CPError>(&placed))
            return error->errorCode;
        session = std::get<CPCallSession>(placed);
        watch();
        return 0;
    }

    void answer()
    {
        watch();
        calls.asyncAnswerCall(session.sessionId);
    }

    void end(CPCallReason reason = CPCallReason::Hangup) { calls.asyncEndCall(session.sessionId, reason); }

    /// Waits for a word such as "5", or "0/2/1034": status, reason, error. Forgets what was told up to it.
    testing::AssertionResult tells(const QString &word, Clock::Duration step = {})
    {
        const auto isTold = [&] { return told.contains(word); };
        if (!runClockUntil(isTold, step))
            return testing::AssertionFailure() << qPrintable(name + " told only: " + told.join(", "));
        told.remove(0, told.indexOf(word) + 1);
        return testing::AssertionSuccess();
    }

    bool hears(double hertz) const { return std::ranges::min(sound->strengths(hertz, 3)) > 500; }

    void film(QColor colour)
    {
        QImage picture(288, 352, QImage::Format_RGB32);
        picture.fill(colour);
        calls.processPreviewData(media::fromPixels({.width = 288, .height = 352, .first = {picture.bits(), 4 * 288}}));
    }

    bool sees(QColor colour) const
    {
        const QImage picture = seen();
        const QColor middle = picture.isNull() ? Qt::black : picture.pixelColor(picture.rect().center());
        return std::abs(middle.red() - colour.red()) + std::abs(middle.blue() - colour.blue()) < 30;
    }

    const QString name;
    const std::shared_ptr<Room> sound;
    CPLoginInfo login;
    CPCallSession session;
    QStringList told;
    Shared<QImage> seen;
    std::atomic<bool> isLockedScreen = false;
    CPDeviceManager deviceManager{NetworkState::instance()};
    ObservedLink link;
    CPCallManager calls{link, deviceManager, isLockedScreen};

private:
    QTimer ticks;

    static QString word(const QString &what, int reason, const CPOutcome &error)
    {
        const QString word = reason || error ? what + QString("/%1").arg(reason) : what;
        return error ? word + QString("/%1").arg(error->errorCode) : word;
    }

    void watch()
    {
        calls.setDisplayView(session.sessionId, {.render = [this](const QImage &picture) { seen = picture; }});
    }
};
