-- The privacy list "special" is the block list. It holds also while its owner is offline, a blocked message is refused
-- with 506, and a block on somebody's messages does not stop one's own to them.
local jid = require "util.jid"
local st = require "util.stanza"

local lists, store, privacy = module:depends("privacy_lists"), module:open_store("privacy"), "jabber:iq:privacy"

-- For each user the blocked addresses: true when all is blocked, false when only messages are.
local blocks = setmetatable({}, {
    __index = function(all, user)
        local list = (store:get(user) or { lists = {} }).lists.special
        all[user] = {}
        for _, item in ipairs(list and list.items or {}) do
            if item.type == "jid" and item.action == "deny" then
                all[user][item.value] = not item.message
            end
        end
        return all[user]
    end,
})

-- A deletion is told as any other change is, and of a list that is not there it is no error.
module:wrap_event("iq/bare/" .. privacy .. ":query", function(handlers, name, event)
    local origin, stanza = event.origin, event.stanza
    local list = stanza.attr.type == "set" and not stanza.attr.to and stanza.tags[1]:get_child("list")
    local is_deletion = list and list.attr.name and #list.tags == 0
    if is_deletion and not (store:get(origin.username) or { lists = {} }).lists[list.attr.name] then
        origin.send(st.reply(stanza))
        return true
    end
    local result = handlers(name, event)
    if list then
        blocks[origin.username] = nil
    end
    if is_deletion then
        origin.send(st.iq({ type = "set", id = "deleted" }):query(privacy):tag("list", { name = list.attr.name }))
    end
    return result
end)

local function refuse(event, code)
    if event.stanza.attr.type == "chat" then
        local reply = st.error_reply(event.stanza, "cancel", "not-acceptable")
        reply:get_child("error").attr.code = code
        event.origin.send(reply)
    end
    return true
end

local function block_of(address, other)
    local user = address and jid.node(address)
    return user and blocks[user][jid.bare(other)]
end

for _, receiver in ipairs({ "bare", "full" }) do
    prosody.hosts[module.host].events.remove_handler("pre-message/" .. receiver, lists.preCheckOutgoing)

    -- After receipts were taken, before the message is confirmed.
    module:hook("pre-message/" .. receiver, function(event)
        local to = event.stanza.attr.to
        return to and block_of(event.origin.full_jid, to) and refuse(event, "406") or nil
    end, 5)

    module:hook("message/" .. receiver, function(event)
        local to = event.stanza.attr.to
        if to and event.stanza.attr.type ~= "error" and block_of(to, event.stanza.attr.from) ~= nil then
            return refuse(event, "506")
        end
    end, 600)

    module:hook("presence/" .. receiver, function(event)
        return block_of(event.stanza.attr.to, event.stanza.attr.from) or nil
    end, 600)
end
