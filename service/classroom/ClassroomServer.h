#pragma once

#include "classroom/conference/units/AnyPdu.h"
#include "service/classroom/Classroom.h"
#include "service/classroom/Web.h"

#include <memory>

class CThreadWrapper;

/// What the classroom engine talks to, on this machine: a load balancer with probe pages, two conference servers on
/// 127.0.0.2 and 127.0.0.3 with their file blocks, an upload node, the web interface for launches and the red-envelope
/// service. It lives on the network thread of the engine, which must run for as long as it does; every method may be
/// called from any thread.
///
///     ClassroomServer server;
///     server.open({.id = "c1", .password = "secret"});
///     server.refuse(CUcSvrJoinConfRqst::type, 14);
///     ... join through server.tcpBalancer() ...
///     EXPECT_EQ(server.last<CUcSvrJoinConfRqst>().userId, 9u);
class ClassroomServer
{
public:
    using Classroom = service::classroom::Classroom;
    using Attendee = service::classroom::Attendee;
    enum Link { CommandLink, DataLink };

    ClassroomServer();
    ~ClassroomServer();

    [[nodiscard]] bool isRunning() const { return parts != nullptr; } ///< nothing else may be asked when it is not

    std::string tcpBalancer() const; ///< "127.0.0.1:40000"
    /// "http://127.0.0.1:40001" and the path. Without one it is the balancer over HTTP, and picks upload nodes.
    /// Everything below "/routing/" is a probe page, "/hongbao/" is the red-envelope service, "/webapi" the web
    /// interface and "/version.ini" its version file.
    std::string url(const std::string &path = {}) const;
    /// "127.0.0.1:40001": the domain of the launch site, for classrooms that have a number and watchwords.
    std::string site() const { return url().substr(std::string_view("http://").size()); }
    std::string conferenceServer(const std::string &confId) const; ///< "tcp://127.0.0.2:40002", for a direct join
    std::string uploadNode() const;

    /// For a classroom with more than the usual; any other comes into being with the first password that is named.
    void open(const Classroom &classroom);
    /// Lets him launch a classroom that has been opened, from now on.
    service::classroom::Invitation invite(const std::string &confId, const service::classroom::Guest &guest);
    /// The last documents that were posted to "/webapi" or below it.
    std::vector<std::string> posted() const;
    std::vector<Attendee> attendees(const std::string &confId) const;
    /// The file of that name that was uploaded last.
    std::optional<std::string> uploaded(const std::string &name) const;

    /// Requests go by their unit's type; a ping over HTTP counts as ALB_CREATE_PING.
    std::size_t count(std::uint16_t type) const;
    /// There must be one.
    template <class Unit>
    Unit last(std::uint16_t type = Unit{}.type) const
    {
        return *lastOf(type).template As<Unit>();
    }

    /// Until mended. What can be refused: a ping, joining, binding, creating a room, registering in a room or a
    /// session, joining a channel, and announcing and ending an upload.
    void refuse(std::uint16_t type, std::uint32_t result);
    void ignore(std::uint16_t type);
    /// Takes over the paths that start so. The handler runs on the server's thread.
    void serve(const std::string &path, service::classroom::WebHandler handler);
    void mend();

    /// Sends any unit to a user, as it is.
    void send(const std::string &confId, std::uint64_t userId, UnitView unit);
    /// A new configuration or a message for all in the root room.
    void broadcast(const std::string &confId, const std::string &text);
    void cut(const std::string &confId, std::uint64_t userId, Link link);
    /// He is told in the room, and then his membership ends with the result 10.
    void eject(const std::string &confId, std::uint64_t userId);
    void close(const std::string &confId, std::uint32_t result);
    /// The classroom goes on on the other server, without its state, and its members are told to ping again.
    void move(const std::string &confId);
    /// Cuts every connection and forgets every conference. The addresses and the passwords stay.
    void restart();

private:
    struct Parts;

    template <class Work>
    auto onItsThread(Work work) const;
    AnyPdu lastOf(std::uint16_t type) const;

    const std::shared_ptr<CThreadWrapper> thread;
    std::unique_ptr<Parts> parts;
};
