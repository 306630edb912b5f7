-- The robot "bot" says back whatever it is told.

local jid = require "util.jid"
local json = require "util.json"
local st = require "util.stanza"

module:hook("message/bare", function(event)
    local message = event.stanza
    local text = message:get_child_text("body")
    if message.attr.type ~= "chat" or not text then
        return true
    end
    local payload = json.decode(text)
    if type(payload) == "table" then
        payload.from, payload.to = payload.to, payload.from
        text = json.encode(payload)
    end
    local id = "echo" .. (message.attr.id or "")
    local echo = st.message({ type = "chat", id = id, from = message.attr.to, to = jid.bare(message.attr.from) }, text)
    module:send(message:get_child("encrypt") and echo:tag("encrypt"):up() or echo)
    return true
end)
