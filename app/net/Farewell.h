#pragma once

#include "app/net/Reply.h"

/// For a request that must get through although its screen goes or the window is closed, such as the withdrawal of a
/// question: the client stays until it is answered, for a few seconds at most, and done() is called in any case.
Completion farewell(std::function<void(const Reply &)> done = {});
