#include "service/LocalService.h"

#include "platform/base/WorkQueue.h"
#include "service/HttpServer.h"
#include "service/Operation.h"

#include <QTemporaryDir>

using namespace service;

struct LocalService::Parts {
    QTemporaryDir temporary;
    WorkQueue queue{"service"};
    std::unique_ptr<Store> store;
    std::unique_ptr<HttpServer> server;
    quint16 port = 0;
};

LocalService::LocalService(quint16 port, const QString &stateFolder) : parts(std::make_unique<Parts>())
{
    parts->queue.sync([&] {
        parts->store = std::make_unique<Store>(stateFolder.isEmpty() ? parts->temporary.path() : stateFolder);
        parts->server = std::make_unique<HttpServer>();
        for (const Operations *family : {&accountOperations})
            for (const Operation &operation : *family)
                parts->server->handlers[operation.path] = [&](const Request &request) {
                    return answer(operation, request, *parts->store);
                };
        parts->port = parts->server->listen(QHostAddress::LocalHost, port);
    });
}

LocalService::~LocalService()
{
    parts->queue.sync([&] { parts->server.reset(); });
}

bool LocalService::isRunning() const
{
    return parts->port != 0;
}

QString LocalService::address() const
{
    return "http://127.0.0.1:" + QString::number(parts->port);
}

QList<Request> LocalService::requests() const
{
    return parts->queue.sync([&] { return parts->server->requests; });
}

QList<Request> LocalService::requests(const QString &path) const
{
    QList<Request> all = requests();
    all.removeIf([&](const Request &request) { return operationPath(request.path) != operationPath(path); });
    return all;
}

void LocalService::forgetRequests()
{
    parts->queue.sync([&] { parts->server->requests.clear(); });
}

void LocalService::fail(const QString &path, const Failure &failure)
{
    parts->queue.sync([&] { parts->server->failures[operationPath(path)] = failure; });
}

void LocalService::failOnce(const QString &path, const Failure &failure)
{
    parts->queue.sync([&] { parts->server->failuresToCome[operationPath(path)].append(failure); });
}

void LocalService::mend()
{
    parts->queue.sync([&] {
        parts->server->failures.clear();
        parts->server->failuresToCome.clear();
    });
}

QString LocalService::signIn(const QString &account)
{
    return parts->queue.sync([&] {
        Student *student = parts->store->withAccount(account);
        return student ? parts->store->signIn(*student) : QString();
    });
}

QString LocalService::code(const QString &receiver) const
{
    return parts->queue.sync([&] { return parts->store->codes.value(receiver); });
}

void LocalService::serve(const QString &path, std::function<Response(const Request &)> handler)
{
    parts->queue.sync([&] { parts->server->handlers[path] = handler; });
}

void LocalService::serveSocket(const QString &path, std::function<void(std::unique_ptr<QWebSocket>)> handler)
{
    parts->queue.sync([&] { parts->server->socketHandlers[path] = handler; });
}
