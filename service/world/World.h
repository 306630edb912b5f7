#pragma once

#include "service/base/Store.h"
#include "service/live/LiveRooms.h"
#include "service/tutoring/Lessons.h"
#include "service/tutoring/TutoringChannel.h"
#include "service/world/ChatNews.h"
#include "service/world/Mailbox.h"
#include "service/world/PushFeed.h"
#include "service/world/QuestionBank.h"

#include <QUuid>

namespace service {

/// Everything that an operation can reach.
struct World {
    explicit World(const QString &stateFolder) : store(stateFolder), questions(store) {}

    Store store;
    QuestionBank questions;
    Mailbox mailbox;
    PushFeed pushes{store.shared};
    ChatNews chatNews;
    LiveRooms lives{store};
    TutoringChannel tutoring;
    Lessons lessons{store, tutoring};
    QString address; ///< "http://127.0.0.1:8090"
    /// Where the desk is. Only whoever started the service is told, as other users of the machine reach it too.
    const QString deskPath = "/desk/" + QUuid::createUuid().toString(QUuid::Id128) + "/";
    /// The entries of a client's configuration that name the servers beside this one.
    QJsonObject servers;

    void announce(const QJsonObject &entries)
    {
        for (auto entry = entries.begin(); entry != entries.end(); ++entry)
            servers.insert(entry.key(), entry.value());
    }
};

}
