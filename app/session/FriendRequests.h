#pragma once

#include "app/net/Reply.h"
#include "app/session/ApplyEntity.h"

#include <QDeadlineTimer>
#include <QTimer>

#include <memory>

/// The requests to the student, for the screen that lists them and for every badge that counts them. It loads by itself
/// after a sign-in and when the service announces news, and keeps the setting "addFriend" true to its count.
///
/// Friend requests are the service's. An application to a group is told once, by the messaging engine, so it is kept
/// here, in the settings of its account.
class FriendRequests : public QObject
{
    Q_OBJECT

public:
    static FriendRequests &shared();

    /// Applications to groups first.
    QList<ApplyEntity> dataSource() const { return ofGroups + ofFriends; }
    int untreatedCount() const;

    /// Asks the service; whatever it does not accept leaves the list as it was.
    void load(const Completion &done = {});
    /// For news that anybody can send, in any number: they are asked for together.
    void loadSoon();
    /// It takes the place of an earlier one from the same person to the same group.
    void addNewApply(const ApplyEntity &application);

    /// For one answer at a time to each request, whatever screen it begins on: false while another is on its way.
    [[nodiscard]] bool beginAnswer(const ApplyEntity &request);
    void endAnswer(const ApplyEntity &request) { inAnswer.removeOne(request); }
    /// Who waits for an answer of the servers. It goes with the student, whom alone that concerns.
    QObject *asker() const { return student.get(); }

    // For when the servers have agreed.
    void setAnswer(const ApplyEntity &request, ApplyEntity::Answer answer);
    void remove(const ApplyEntity &request);

    /// Nothing is left for the next account, not even an answer that is still on its way.
    void clear();

signals:
    void changed();

private:
    FriendRequests();

    /// Answers whether there was anything to change.
    using Edit = std::function<bool(QList<ApplyEntity> &)>;

    void change(const ApplyEntity &request, const Edit &edit);
    void loadApplications();
    void recount();

    QList<ApplyEntity> ofFriends;
    QList<ApplyEntity> ofGroups;
    QList<Edit> unlisted; // what the servers have agreed to, and the service's list may not show yet
    QList<ApplyEntity> inAnswer;
    std::unique_ptr<QObject> student = std::make_unique<QObject>();
    /// Only the answer to the latest load counts.
    int version = 0;
    QTimer news;
    QDeadlineTimer rest;
};
