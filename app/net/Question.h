#pragma once

#include "app/net/Reply.h"

/// What shows whether a change was made: a request that changes nothing, and the answer that means yes.
struct Question {
    QString path = {};
    QVariantMap own = {};
    /// Empty when the change itself is asked for again: then its answer is told.
    std::function<bool(const Reply &)> isYes = {};
    bool isGet = false;
    bool isState = false; ///< what is wanted may have been so before: then a refusal is no failure
};
