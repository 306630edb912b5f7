/*
 * Builds and owns the state that operations share, for as long as the service runs.
 */
#pragma once

#include "service/Mailbox.h"
#include "service/PushFeed.h"
#include "service/QuestionBank.h"
#include "service/Store.h"
#include "service/Tutoring.h"

namespace service {

/// Everything that an operation can reach.
struct World {
    explicit World(const QString &stateFolder) : store(stateFolder), questions(store) {}

    // Stays ahead of questions and pushes: members are built in this order, and both take it in
    // their construction.
    Store store;
    QuestionBank questions;
    Mailbox mailbox;
    PushFeed pushes{store.shared};
    Tutoring tutoring;
    QString address; ///< "http://127.0.0.1:8090"
};

}
