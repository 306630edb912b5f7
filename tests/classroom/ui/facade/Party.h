#pragma once

#include "classroom/ui/documents/BKDocView.h"
#include "classroom/ui/facade/BKBroadcastManager.h"
#include "tests/support/waitFor.h"

#include <gmock/gmock.h>

#include <QMetaMethod>

/// The application of one process in a lesson. It gives the manager a view and all ten delegates, and writes down each
/// of their signals as a line: its name and its values, joined by blanks.
class Party : public QObject
{
public:
    using Result = testing::AssertionResult;

    /// `line` is a socket to the other party, if there is one.
    explicit Party(int line = -1);
    ~Party() override { manager.invalidate(); }

    BKBroadcastManager *operator->() const { return &manager; }
    /// For the lesson that follows an invalidate.
    void attach();
    /// Connects with `launchCode`, or else with `info`, and waits until he is in the room and every module is ready.
    [[nodiscard]] Result joins();

    void note(const QString &text);
    /// Waits for these lines, in any order, and takes them. A '*' stands for anything.
    [[nodiscard]] Result hears(const QStringList &wanted);
    [[nodiscard]] Result hears(const char *wanted) { return hears(QStringList{wanted}); }
    [[nodiscard]] QStringList lines(const QString &wanted) const;

    /// Beside the classroom. `meet` returns when both have come to it; false when the other has ended.
    void say(const QString &text) const;
    [[nodiscard]] std::optional<QString> listen() const;
    [[nodiscard]] bool meet() const;

    BKBroadcastManager &manager = BKBroadcastManager::sharedBroadcastManager();
    BKConnectInfo info;
    QString launchCode;
    QStringList heard;
    std::function<void(const QString &line)> whenHeard; // inside the signal

    BKDocView view;
    BKBroadcastDelegate room;
    BKBroadcastChatDelegate chat;
    BKBroadcastDocumentDelegate documents;
    BKBroadcastAudioDelegate audio;
    BKBroadcastVideoDelegate video;
    BKBroadcastDesktopShareDelegate share;
    BKBroadcastQaDelegate questions;
    BKBroadcastInvestigationDelegate votes;
    BKBroadcastLodDelegate playback;
    BKBroadcastHongbaoDelegate packets;

private:
    int qt_metacall(QMetaObject::Call call, int id, void **values) override;

    const int line;
    QList<QMetaMethod> watched;
};
