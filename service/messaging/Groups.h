#pragma once

#include "service/Request.h"
#include "service/Response.h"
#include "service/Store.h"

#include <optional>

/// Groups and chat rooms in the REST interface. They belong to the chat server, which keeps them in one file; here they
/// are only read. Until it has that file, they are the samples of service/content/chatgroups.json.
namespace service::groups {

/// Gives a chat server that has never run its file.
void laySamples(const Store &store);

Response joinedBy(const Store &store, const QString &username);
/// Nothing for a path, given in its pieces, that names no list and no group that there is.
std::optional<Response> answer(const Store &store, const Request &request, const QStringList &path,
                               const QString &asker);

}
