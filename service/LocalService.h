#pragma once

#include "service/base/Request.h"
#include "service/base/Response.h"

#include <QJsonArray>

#include <functional>
#include <memory>
#include <optional>

class ClassroomServer;
class QWebSocket;
namespace service {
class CallServers;
class ChatServer;
class Lessons;
class LiveServers;
}

/// The service on this machine: sign-in, homework, papers, questions, wallet and the tutoring channel, with students
/// and content of its own. It runs on a thread of its own, so the asker may wait for it; every method may be called
/// from any thread.
///
///     LocalService service;
///     configuration::set("api", service.address());
///     service.fail("/login/re_login", service::Failure::error(2100, "请重新登录"));
///     ...
///     EXPECT_EQ(service.requests("/login/do_login").last()["mobile"], "13800000001");
class LocalService
{
public:
    /// Starts on the port (0: a free one). What students change is kept in the folder; without one, until the end.
    explicit LocalService(quint16 port = 0, const QString &stateFolder = {});
    ~LocalService();

    [[nodiscard]] bool isRunning() const; ///< false when the port is taken
    QString address() const;              ///< "http://127.0.0.1:8090"
    QString desk() const;                 ///< the page for whoever has started it, behind a secret

    /// Starts the chat server, also again after it was stopped or killed, and waits for it; or tells why it cannot.
    [[nodiscard]] std::optional<QString> startChat();
    service::ChatServer &chatServer(); ///< once it was started
    /// Before the chat server starts: a message of each kind will wait for the first sample student, the first time.
    void leaveSampleMessages();

    /// The same for what finds calls their path.
    [[nodiscard]] std::optional<QString> startCalls();
    service::CallServers &callServers();

    /// The same for the servers of live classes.
    [[nodiscard]] std::optional<QString> startLive();
    service::LiveServers &liveServers();

    /// The classroom server, and with it the local teacher; once. A program has one classroom engine, whose main thread
    /// the caller becomes.
    [[nodiscard]] std::optional<QString> startClassroom();
    ClassroomServer &classroomServer();

    /// The entries of the configuration that lead a client to this service and to the servers that it has started.
    QJsonObject clientConfiguration() const;
    /// Makes this program such a client.
    void configureClient() const;

    /// Paths are named as the operations name them, with or without the "/v1" before them.
    QList<service::Request> requests() const; ///< the latest thousand
    QList<service::Request> requests(const QString &path) const;
    void forgetRequests();

    void fail(const QString &path, const service::Failure &failure);     ///< until mended
    void failOnce(const QString &path, const service::Failure &failure); ///< the next request only; several queue up
    void mend();

    /// The people worth signing in as: "mobile", "pass" and "about".
    QJsonArray accounts() const;
    /// A valid login token of the account, as a sign-in would give it.
    QString signIn(const QString &account);
    /// The code last sent to a phone number or e-mail address.
    QString code(const QString &receiver) const;

    /// Sends a push to every running client and returns how many there were.
    int push(const QString &text, const QString &url);
    /// Sends a message over the tutoring channel, such as {"type", "13"}, {"time", 60}.
    void tutor(const QString &uid, const QJsonObject &message);
    /// Runs on the service's thread, to change the terms of tutoring or to look at a lesson.
    void withLessons(const std::function<void(service::Lessons &)> &work);

    /// Adds a path of one's own; with "/" at its end everything below it. Handlers run on the service's thread.
    void serve(const QString &path, std::function<service::Response(const service::Request &)> handler);
    void serveSocket(const QString &path, std::function<void(std::unique_ptr<QWebSocket>)> handler);

private:
    struct Parts;
    std::unique_ptr<Parts> parts;
};
