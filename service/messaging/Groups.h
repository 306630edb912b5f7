#pragma once

#include "service/base/Request.h"
#include "service/base/Response.h"
#include "service/base/Store.h"

#include <functional>
#include <optional>

namespace service {

/// Groups and chat rooms in the REST interface. They belong to the chat server, which keeps them in one file; here they
/// are only read. Until it has that file, they are the samples of service/content/chatgroups.json.
class Groups
{
public:
    explicit Groups(const Store &store) : store(store) {}

    /// Gives a chat server that has never run its file.
    static void laySamples(const Store &store);

    Response joinedBy(const QString &username);
    /// Nothing for a path, given in its pieces, that names no list and no group that there is.
    std::optional<Response> answer(const Request &request, const QStringList &path, const QString &asker);

private:
    QList<QJsonObject> all(const std::function<bool(const QJsonObject &)> &isWanted);

    const Store &store;
    /// The file as it was last read, and what it says.
    QByteArray bytes;
    QJsonArray records = store.content("chatgroups").toArray();
};

}
