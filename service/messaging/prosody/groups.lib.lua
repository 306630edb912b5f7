-- What the modules of the group domain share. Groups and chat rooms are rooms of Prosody's own group chat; of a room's
-- data, "max_users", "anonymous" and "chatroom" are ours. An "admin" is a member who has silenced the group.
local jid = require "util.jid"
local st = require "util.stanza"

local groups = {
    muc = module:depends("muc"),
    user = "http://jabber.org/protocol/muc#user",
    prefix = module:get_option_string("application_key"):lower() .. "_",
    -- Of the people: "conference.localhost" serves "localhost".
    domain = module.host:match("^[^.]+%.(.+)$"),
}

local belongs = { owner = true, admin = true, member = true }

function groups.name_of(address)
    return (jid.node(address) or ""):sub(#groups.prefix + 1)
end

function groups.address_of(name, domain)
    return groups.prefix .. name .. "@" .. (domain or groups.domain)
end

function groups.room_of(stanza)
    return groups.muc.get_room_from_jid(jid.bare(stanza.attr.to))
end

function groups.has(room, address)
    return belongs[room:get_affiliation(address) or "none"]
end

-- Those with one of the affiliations, sorted.
function groups.with(room, affiliations)
    local found = {}
    for address, affiliation in room:each_affiliation() do
        if affiliations[affiliation] then
            table.insert(found, address)
        end
    end
    table.sort(found)
    return found
end

-- A chat room's people are those who are in it now.
function groups.people(room)
    if not room._data.chatroom then
        return groups.with(room, belongs)
    end
    local found = {}
    for _, occupant in room:each_occupant() do
        table.insert(found, occupant.bare_jid)
    end
    table.sort(found)
    return found
end

function groups.is_full(room)
    return #groups.people(room) >= (room._data.max_users or 200)
end

function groups.nick_of(room, address)
    return room._data.anonymous and room:get_registered_nick(jid.bare(address)) or groups.name_of(address)
end

-- The member who goes by that name. The client holds nicknames in lower case.
function groups.called(room, nick)
    for _, address in ipairs(groups.people(room)) do
        if groups.nick_of(room, address):lower() == nick:lower() then
            return address
        end
    end
end

function groups.refuse(event, condition)
    event.origin.send(st.error_reply(event.stanza, "cancel", condition))
    return true
end

return groups
