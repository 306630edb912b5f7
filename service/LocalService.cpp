#include "service/LocalService.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/base/ThreadManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/WorkQueue.h"
#include "service/Files.h"
#include "service/calls/CallServers.h"
#include "service/classroom/ClassroomServer.h"
#include "service/live/LiveServers.h"
#include "service/map/PlainMap.h"
#include "service/messaging/ChatServer.h"
#include "service/messaging/Groups.h"
#include "service/messaging/RestInterface.h"
#include "service/messaging/SampleMessages.h"
#include "service/world/Operation.h"

#include <QTemporaryDir>

using namespace service;

struct LocalService::Parts {
    QTemporaryDir temporary;
    WorkQueue queue{"service"};
    std::optional<ClassroomServer> classroom;
    std::unique_ptr<World> world;
    std::unique_ptr<HttpServer> server;
    std::unique_ptr<ChatServer> chat;
    std::unique_ptr<CallServers> calls;
    std::unique_ptr<LiveServers> live;
    // Tests run side by side on free ports; a person's service keeps to the usual ones where it can.
    bool prefersUsualPorts = false;
};

LocalService::LocalService(quint16 port, const QString &stateFolder) : parts(std::make_unique<Parts>())
{
    parts->prefersUsualPorts = port != 0;
    parts->queue.sync([&] {
        auto &world = parts->world =
            std::make_unique<World>(stateFolder.isEmpty() ? parts->temporary.path() : stateFolder);
        auto &server = parts->server = std::make_unique<HttpServer>();
        for (const Operations *family : allOperations())
            for (const Operation &operation : *family)
                server->handlers[operation.path] = [&](const Request &request) {
                    return answer(operation, request, *world);
                };
        serveFiles(*server, *world);
        serveDesk(*server, *world);
        world->lives.serve(*server);
        serveMap(*server);
        serveMessaging(*server, *world);
        server->socketHandlers["/push"] = [&](auto client) { world->pushes.add(std::move(client)); };
        server->socketHandlers["/socket.io/"] = [&](auto client) { world->tutoring.add(std::move(client)); };
        if (const quint16 taken = server->listen(QHostAddress::LocalHost, port))
            world->address = "http://127.0.0.1:" + QString::number(taken);
    });
}

LocalService::~LocalService()
{
    parts->chat.reset();
    parts->live.reset();
    parts->queue.sync([&] {
        parts->server.reset();
        parts->world.reset();
    });
    parts->calls.reset();
}

bool LocalService::isRunning() const { return !parts->world->address.isEmpty(); }

QString LocalService::address() const { return parts->world->address; }

QString LocalService::desk() const { return address() + parts->world->deskPath; }

std::optional<QString> LocalService::startChat()
{
    if (!parts->chat) {
        const quint16 usual = parts->prefersUsualPorts ? configuration::text("CHIRPA_IM_PORT").toUShort() : 0;
        parts->queue.sync([&] { Groups::laySamples(parts->world->store); });
        parts->chat = std::make_unique<ChatServer>(parts->world->store.folder + "/prosody", address(), usual);
        parts->queue.sync([&] { parts->world->announce(parts->chat->clientConfiguration()); });
    }
    return parts->chat->start();
}

void LocalService::leaveSampleMessages()
{
    parts->queue.sync([&] { laySampleMessages(*parts->world); });
}

ChatServer &LocalService::chatServer() { return *parts->chat; }

std::optional<QString> LocalService::startCalls()
{
    if (!parts->calls) {
        parts->calls = std::make_unique<CallServers>(parts->world->store.folder + "/coturn", parts->prefersUsualPorts);
        parts->queue.sync([&] {
            parts->calls->serve(*parts->server);
            parts->world->announce(parts->calls->clientConfiguration());
        });
    }
    return parts->calls->start();
}

CallServers &LocalService::callServers() { return *parts->calls; }

std::optional<QString> LocalService::startLive()
{
    auto &live = parts->live;
    if (!live)
        live = std::make_unique<LiveServers>(parts->world->store.folder, address(), parts->prefersUsualPorts);
    if (!live->nginx.isRunning())
        parts->queue.sync([&] {
            parts->world->announce(live->clientConfiguration());
            parts->world->lives.open({address(), live->rtmpAddress(), live->hlsAddress(), live->brokerPort});
        });
    return live->start();
}

LiveServers &LocalService::liveServers() { return *parts->live; }

std::optional<QString> LocalService::startClassroom()
{
    CLogWrapper::Instance().SetLogLevel(LogLevel::Error);
    CThreadManager &engine = CThreadManager::Instance();
    if ((!engine.GetMainThread() && engine.Initialize() != UC_OK) || !parts->classroom.emplace().isRunning())
        return "The classroom server cannot start.";
    withLessons([&](Lessons &lessons) { lessons.school.classrooms = &*parts->classroom; });
    return {};
}

ClassroomServer &LocalService::classroomServer() { return *parts->classroom; }

QJsonObject LocalService::clientConfiguration() const
{
    const QString usual = QUrl(configuration::defaults()["api"].toString()).authority();
    QJsonObject entries = parts->queue.sync([&] { return parts->world->servers; });
    for (const QString &key : configuration::defaults().keys())
        if (QString text = configuration::defaults()[key].toString(); text.contains(usual))
            entries[key] = text.replace(usual, QUrl(address()).authority());
    return entries;
}

void LocalService::configureClient() const
{
    const QJsonObject entries = clientConfiguration();
    for (const QString &key : entries.keys())
        configuration::set(key, entries[key].toVariant().toString());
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

QJsonArray LocalService::accounts() const
{
    return parts->queue.sync([&] {
        QJsonArray accounts;
        Store &store = parts->world->store;
        for (const Person *person : store.people())
            if (const QString about = person->text("about"); !about.isEmpty())
                accounts.append(QJsonObject{
                    {"mobile", person->text("mobile")}, {"pass", store.passwordToShow(*person)}, {"about", about}});
        return accounts;
    });
}

QString LocalService::signIn(const QString &account)
{
    return parts->queue.sync([&] {
        Person *person = parts->world->store.withAccount(account);
        return person ? parts->world->store.signIn(*person) : QString();
    });
}

QString LocalService::code(const QString &receiver) const
{
    return parts->queue.sync([&] { return parts->world->mailbox.lastCode(receiver); });
}

int LocalService::push(const QString &text, const QString &url)
{
    return parts->queue.sync([&] { return parts->world->pushes.push(text, url); });
}

void LocalService::tutor(const QString &uid, const QJsonObject &message)
{
    parts->queue.sync([&] { parts->world->lessons.tell(uid, message); });
}

void LocalService::withLessons(const std::function<void(Lessons &)> &work)
{
    parts->queue.sync([&] { work(parts->world->lessons); });
}

void LocalService::serve(const QString &path, std::function<Response(const Request &)> handler)
{
    parts->queue.sync([&] { parts->server->handlers[path] = handler; });
}

void LocalService::serveSocket(const QString &path, std::function<void(std::unique_ptr<QWebSocket>)> handler)
{
    parts->queue.sync([&] { parts->server->socketHandlers[path] = handler; });
}
