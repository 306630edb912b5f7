-- Members need not be in a group's room: its messages go to all who belong to it and have not silenced it, and wait for
-- those who are offline. A chat room's go to those who are in it. Nobody gets their own back.
local groups = module:require "groups"
local jid = require "util.jid"
local json = require "util.json"
local st = require "util.stanza"

-- A device that has never entered an anonymous group does not know the nickname, and signs with the user name.
local function cover(body, name, nick)
    local text = body:get_text():gsub('"from":"([^"]*)"', function(signed)
        return signed == name and '"from":' .. json.encode(nick) or nil
    end)
    return st.stanza("body"):text(text)
end

-- What only the room may say is taken out.
local function from_member(room, stanza)
    local nick = groups.nick_of(room, stanza.attr.from)
    local message = st.clone(stanza):maptags(function(child)
        if child.name == "body" and room._data.anonymous then
            return cover(child, groups.name_of(stanza.attr.from), nick)
        end
        local is_rooms = child.name == "x" or child.name == "delay" or child.name == "roomtype"
        return not is_rooms and child or nil
    end)
    message.attr.from = room.jid .. "/" .. nick
    return message
end

module:hook("muc-occupant-groupchat", function(event)
    local room, sender = event.room, jid.bare(event.stanza.attr.from)
    if not (room._data.chatroom and event.occupant or groups.has(room, sender) and not room._data.chatroom) then
        return groups.refuse(event, "not-acceptable")
    end
    local message = from_member(room, event.stanza)
    if room._data.chatroom then
        message:add_direct_child(st.stanza("roomtype", { xmlns = "chirpa:x:roomtype", type = "chatroom" }))
        module:fire_event("muc-broadcast-message", { room = room, stanza = message }) -- for its history
        room:broadcast(message, function(_, occupant) return occupant.bare_jid ~= sender end)
        return true
    end
    for _, address in ipairs(groups.with(room, { owner = true, member = true })) do
        if address ~= sender then
            local copy = st.clone(message)
            copy.attr.to = address
            module:send(copy)
        end
    end
    return true
end, 100)

-- Members of an anonymous group write to each other by nickname.
module:hook("message/full", function(event)
    local room, stanza = groups.room_of(event.stanza), event.stanza
    if stanza.attr.type == "error" then
        return true
    elseif not room or not room._data.anonymous or not groups.has(room, stanza.attr.from)
        or (stanza.attr.type or "chat") ~= "chat" then
        return groups.refuse(event, "not-acceptable")
    end
    local address = groups.called(room, jid.resource(stanza.attr.to))
    if not address then
        return groups.refuse(event, "item-not-found")
    end
    local message = from_member(room, stanza)
    message.attr.to, message.attr.isAnonymous = address, "true"
    module:send(message)
    return true
end)
