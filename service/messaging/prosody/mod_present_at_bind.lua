-- The client never says that it is present: it is, as soon as it has its resource. What it does send is statistics.

local st = require "util.stanza"

module:wrap_event("stanza/iq/urn:ietf:params:xml:ns:xmpp-bind:bind", function(handlers, name, event)
    local result = handlers(name, event)
    local session = event.origin
    if session.full_jid and not session.presence then
        prosody.core_process_stanza(session, st.presence())
    end
    return result
end)

module:hook("pre-presence/bare", function(event)
    return event.stanza.attr.type == "time_statistics" or nil
end, 10)
