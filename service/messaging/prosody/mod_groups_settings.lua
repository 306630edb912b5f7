-- A room's settings as the client knows them: its form, and what service discovery tells.
local groups = module:require "groups"
local st = require "util.stanza"

local owner, items = "http://jabber.org/protocol/muc#owner", "http://jabber.org/protocol/disco#items"
local application = module:get_option_string("application_key")

local offered = { FORM_TYPE = true, allow_private_messages = true }
for name in ("roomname roomdesc persistentroom publicroom membersonly maxusers allowinvites"):gmatch("%S+") do
    offered["muc#roomconfig_" .. name] = true
end

module:hook("muc-config-form", function(event)
    local room, form = event.room, event.form
    table.insert(form, { name = "muc#roomconfig_maxusers", type = "text-single", value = ("%d"):format(room._data.max_users or 200) })
    table.insert(form, { name = "muc#roomconfig_allowinvites", type = "boolean", value = room:get_allow_member_invites() })
    table.insert(form, { name = "allow_private_messages", type = "boolean", value = room._data.anonymous })
    for index = #form, 1, -1 do
        if not offered[form[index].name or ""] then
            table.remove(form, index)
        end
    end
end, -100)

module:hook("muc-config-submitted/muc#roomconfig_maxusers", function(event)
    event.room._data.max_users = math.max(1, math.min(math.floor(tonumber(event.value) or 200), 2000))
end)

module:hook("muc-config-submitted/muc#roomconfig_allowinvites", function(event)
    event.room:set_allow_member_invites(event.value)
end)

-- The founder of an anonymous group keeps the nickname that it was founded under.
module:hook("muc-config-submitted/allow_private_messages", function(event)
    local room = event.room
    local founder = event.value and not room._data.anonymous and room:get_occupant_by_real_jid(event.actor)
    room._data.anonymous = event.value or nil
    if founder then
        room:set_affiliation(true, founder.bare_jid, "owner", nil, { reserved_nickname = founder.nick:match("/(.*)") })
    end
end)

-- Every member gets the form, and with a value in every field: the client fills only those.
module:hook("iq-get/bare/" .. owner .. ":query", function(event)
    local room, from = groups.room_of(event.stanza), event.stanza.attr.from
    if not room or not groups.has(room, from) then
        return
    end
    local form = room:get_form_layout(from):form()
    for field in form:childtags("field") do
        if not field:get_child("value") then
            field:add_direct_child(st.stanza("value"):text(field.attr.type == "boolean" and "0" or ""))
        end
    end
    event.origin.send(st.reply(event.stanza):query(owner):add_child(form))
    return true
end)

module:hook("iq-set/bare/" .. owner .. ":query", function(event)
    local room = groups.room_of(event.stanza)
    if room and room:get_affiliation(event.stanza.attr.from) ~= "owner" then
        return groups.refuse(event, "bad-request")
    end
end)

module:hook("muc-disco#info", function(event)
    local room = event.room
    if room:get_allow_member_invites() then
        event.reply:tag("feature", { var = "muc_allowinvites" }):up()
    end
    for name, value in pairs({
        owner = groups.with(room, { owner = true })[1],
        maxusers = ("%d"):format(room._data.max_users or 200),
        affiliations = tostring(#groups.people(room)),
    }) do
        table.insert(event.form, { name = "muc#roominfo_" .. name, value = value })
    end
end)

-- The domain lists the asker's groups; under the application's key the public ones, or its chat rooms.
module:hook("iq-get/host/" .. items .. ":query", function(event)
    local node = event.stanza.tags[1].attr.node
    local reply = st.reply(event.stanza):tag("query", { xmlns = items, node = node })
    for room in groups.muc.all_rooms() do
        local is_listed = node == application .. ":chatroom"
        if not room._data.chatroom then
            is_listed = node == application and room:get_public() or not node and groups.has(room, event.stanza.attr.from)
        end
        if is_listed then
            reply:tag("item", { jid = room.jid, name = room:get_name() }):up()
        end
    end
    event.origin.send(reply)
    return true
end, 10)
