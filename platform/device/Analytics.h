#pragma once

#include <QString>

/// What the client would tell an analytics service. It stays on this machine: Library/analytics.jsonl, a line for each
/// event.
namespace analytics {

/// Counts this start of the client.
void start(const QString &key);

}
