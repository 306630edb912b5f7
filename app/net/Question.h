#pragma once

#include "app/net/Reply.h"

/// What shows whether a change was made: a request that changes nothing, and the answer that means yes.
struct Question {
    QString path;
    QVariantMap own;
    std::function<bool(const Reply &)> isYes;
    bool isGet = false;
};
