-- Who belongs to a group, and who may change that. Its owner has all powers and an "admin" none; members silence and
-- leave it by themselves, and may invite where the group allows it. Who is removed gets a notice, also when offline.
local groups = module:require "groups"
local jid = require "util.jid"
local st = require "util.stanza"
local user_exists = require "core.usermanager".user_exists

local muc, admin = "http://jabber.org/protocol/muc", "http://jabber.org/protocol/muc#admin"

module:hook("muc-get-default-role", function(event)
    return event.affiliation == "admin" and "participant" or nil
end, 10)

function groups.muc.room_mt:is_anonymous_for(address)
    return self:get_affiliation(address) ~= "owner"
end

local function notify(room, address, detail)
    local x = st.stanza("x", { xmlns = groups.user }):tag("item", { affiliation = "none", role = "none" }):up()
    module:send(st.message({
        type = "notify", presence_type = "unavailable", from = room.jid .. "/" .. groups.name_of(address), to = address,
    }):add_child(x:add_child(detail):tag("status", { code = "110" })))
end

-- Entering

module:hook("muc-room-pre-create", function(event)
    local is_ours = jid.node(event.room.jid):sub(1, #groups.prefix) == groups.prefix
    if not is_ours or not event.stanza:get_child("create", muc) then
        return groups.refuse(event, "item-not-found")
    end
end, 100)

module:hook("muc-occupant-pre-join", function(event)
    local room, occupant = event.room, event.occupant
    if event.is_new_room then
        return
    elseif event.stanza:get_child("create", muc) then
        return groups.refuse(event, "conflict")
    elseif not groups.has(room, occupant.bare_jid) and groups.is_full(room) then
        return groups.refuse(event, "resource-constraint")
    end
    -- Only a newcomer to an anonymous group chooses a name.
    if not room._data.anonymous or room:get_registered_nick(occupant.bare_jid) then
        occupant.nick = room.jid .. "/" .. groups.nick_of(room, occupant.bare_jid)
    elseif (groups.called(room, jid.resource(occupant.nick)) or occupant.bare_jid) ~= occupant.bare_jid then
        return groups.refuse(event, "conflict")
    end
end, -40) -- after the room's own refusals

module:hook("muc-occupant-pre-change", function(event)
    if event.dest_occupant.nick ~= event.orig_occupant.nick then
        return groups.refuse(event, "not-acceptable")
    end
end, 10)

module:hook("muc-occupant-joined", function(event)
    local room, address = event.room, event.occupant.bare_jid
    local is_unnamed = room._data.anonymous and not room:get_registered_nick(address)
    if not room._data.chatroom and (is_unnamed or not groups.has(room, address)) then
        room:set_affiliation(true, address, room:get_affiliation(address) or "member", nil,
            is_unnamed and { reserved_nickname = jid.resource(event.nick) } or nil)
    end
end)

-- Affiliations

local function is_account(address)
    return jid.node(address) and jid.host(address) == groups.domain and user_exists(jid.node(address), groups.domain)
end

-- The reason why the actor cannot give the affiliation to the target, if there is one.
local function objection(room, actor, target, affiliation)
    local own, present = room:get_affiliation(actor), room:get_affiliation(target)
    if target == actor then
        local is_allowed = affiliation == "admin" or affiliation == "member" or affiliation == "none"
        return not (is_allowed and (own == "admin" or own == "member")) and "not-allowed" or nil
    elseif affiliation ~= "member" then
        return not (own == "owner" and (affiliation == "none" or affiliation == "outcast")) and "not-allowed" or nil
    elseif own ~= "owner" and not (groups.has(room, actor) and room:get_allow_member_invites() and present ~= "outcast") then
        return "not-allowed"
    elseif not is_account(target) then
        return "item-not-found"
    end
    return not groups.has(room, target) and groups.is_full(room) and "resource-constraint" or nil
end

local function put_out(room, is_meant)
    for nick, occupant in room:each_occupant() do
        if is_meant(occupant) then
            return room:set_role(true, nick, nil)
        end
    end
end

local function change(room, actor, target, affiliation)
    local was_member = groups.has(room, target)
    if target == actor then
        return room:set_affiliation(true, target, affiliation)
    elseif affiliation == "member" then
        return was_member or room:set_affiliation(true, target, affiliation)
    end
    put_out(room, function(occupant) return occupant.bare_jid == target end)
    room:set_affiliation(true, target, affiliation)
    if was_member then
        notify(room, target, st.stanza("status", { code = "307" }))
    end
end

-- Prosody itself reads only the first item.
module:hook("iq-set/bare/" .. admin .. ":query", function(event)
    local room, actor = groups.room_of(event.stanza), jid.bare(event.stanza.attr.from)
    if not room then
        return
    end
    for item in event.stanza.tags[1]:childtags("item") do
        local target = item.attr.jid and jid.bare(jid.prep(item.attr.jid))
        if target and item.attr.affiliation then
            local refusal = objection(room, actor, target, item.attr.affiliation)
            if refusal then
                return groups.refuse(event, refusal)
            end
            change(room, actor, target, item.attr.affiliation)
        elseif item.attr.role == "none" and room:get_affiliation(actor) == "owner" then
            put_out(room, function(occupant)
                return occupant.bare_jid == target or jid.resource(occupant.nick) == item.attr.nick
            end)
        else
            return groups.refuse(event, "not-allowed")
        end
    end
    event.origin.send(st.reply(event.stanza))
    return true
end)

-- Who is outside learns of the owner, and of a ban of their own.
module:hook("iq-get/bare/" .. admin .. ":query", function(event)
    local room, asker = groups.room_of(event.stanza), jid.bare(event.stanza.attr.from)
    local item = event.stanza.tags[1]:get_child("item")
    if not room then
        return
    elseif not item or not item.attr.affiliation then
        return groups.refuse(event, "bad-request")
    end
    local reply, affiliation = st.reply(event.stanza):query(admin), item.attr.affiliation
    for _, address in ipairs(groups.with(room, { [affiliation] = true })) do
        if affiliation == "owner" or address == asker or groups.has(room, asker) then
            reply:tag("item", { affiliation = affiliation, jid = address }):up()
        end
    end
    event.origin.send(reply)
    return true
end)

-- Who is invited to a group is a member at once. A refusal is told by the change of affiliation that follows.
module:hook("muc-pre-invite", function(event)
    local room, inviter = event.room, jid.bare(event.stanza.attr.from)
    local invite = event.stanza:get_child("x", groups.user):get_child("invite")
    local invitee = jid.bare(jid.prep(invite.attr.to))
    local message = st.message({ from = room.jid, to = invitee })
        :tag("x", { xmlns = groups.user }):tag("invite", { from = inviter })
        :text_tag("reason", invite:get_child_text("reason") or ""):up():up()
    if room._data.chatroom then
        if room:get_occupant_by_real_jid(event.stanza.attr.from) and is_account(invitee) then
            module:send(message:tag("roomtype", { xmlns = "chirpa:x:roomtype", type = "chatroom" }))
        end
    elseif not groups.has(room, invitee) and not objection(room, inviter, invitee, "member") then
        change(room, inviter, invitee, "member")
        module:send(message)
    end
    return true
end, 100)

module:hook("muc-room-destroyed", function(event)
    for _, address in ipairs(groups.with(event.room, { admin = true, member = true })) do
        notify(event.room, address, st.stanza("destroy"))
    end
end, -20)

-- Prosody names the affiliations that its occupants had; the client knows a destruction by their lack.
module:hook("muc-pre-room-destroy", function(event)
    local room = event.room
    for _, occupant in room:each_occupant() do
        if room._data.chatroom or room:get_affiliation(occupant.bare_jid) == "owner" then
            room._affiliations[occupant.bare_jid] = nil
        end
    end
end)
