#pragma once

#include "classroom/conference/units/SessionUnits.h"

#include <memory>

namespace service::classroom {

class Session;

/// A user of a session.
struct Peer {
    std::uint32_t id = 0;
    std::int64_t userId = 0; ///< the global one
    bool isStaff = false;
    bool isBack = false; ///< he has lost his link, and still has what he heard before
};

/// What the server knows of one module: it keeps the module's state for those who come later, answers what is meant
/// for the server, and lets nobody give orders who may not. This one passes everything on.
class Keeper
{
public:
    explicit Keeper(Session &session) : session(session) {}
    virtual ~Keeper() = default;

    /// He listens from now on.
    virtual void welcome(const Peer &) {}
    virtual void onListen(const Peer &, std::uint32_t /*channel*/) {} ///< to any other channel than that of all
    virtual void onLeave(std::uint32_t /*id*/) {}
    /// Whether it goes on to its destination.
    virtual bool admit(const Peer &, std::uint32_t /*destination*/, std::string_view /*payload*/) { return true; }
    /// An attendee neither changes such a resource nor listens to such a channel.
    virtual bool isForStaff(const ResourceItem &) const { return false; }

    /// The same two, for a keeper that needs to see more.
    virtual bool carry(const Peer &peer, const CUcSvrSessAppData &unit)
    {
        return admit(peer, unit.channelId, unit.data.FlattenPackage());
    }
    virtual bool admitChange(const Peer &peer, const ResourceUpdate &update)
    {
        return peer.isStaff || (!isForStaff(update.resource) && isOpenTo(peer, update));
    }

protected:
    bool isOpenTo(const Peer &peer, const ResourceUpdate &update) const;

    Session &session;
};

std::unique_ptr<Keeper> keeperOf(std::uint32_t type, Session &session);

}
