-- Every chat message gets an id of the server's, the "mid", and its sender a confirmation that names it.

local sha256 = require "util.hashes".sha256
local st = require "util.stanza"

-- A message that is sent again gets the same, so that its receiver knows it.
local function mid_of(sender, id)
    return tostring(string.unpack(">I7", sha256(sender .. " " .. id)))
end

local function confirm(event)
    local origin, message = event.origin, event.stanza
    local id, kind = message.attr.id, message.attr.type
    if not id or not (kind == "chat" or kind == "groupchat") or not message:get_child("body") then
        return
    end
    local mid = mid_of(origin.username, id)
    message.attr.id = mid
    -- First on its way, so that the confirmation is true, and a refusal arrives before it.
    module:send(message, origin)
    origin.send(st.message({ from = module.host, to = origin.full_jid })
        :text_tag("received", id, { xmlns = "urn:xmpp:receipts", mid = mid })
        :text_tag("body", id))
    return true
end

module:hook("pre-message/bare", confirm, -10)
module:hook("pre-message/full", confirm, -10)
