-- The client sends some IQs without an id. They wear one while they are inside the server.

local filters = require "util.filters"
local st = require "util.stanza"

local borrowed = "without-id"

filters.add_filter_hook(function(session)
    filters.add_filter(session, "stanzas/in", function(stanza)
        if stanza.name == "iq" and not stanza.attr.id then
            stanza.attr.id = borrowed
        end
        return stanza
    end, 10)
    filters.add_filter(session, "stanzas/out", function(stanza)
        if stanza.name == "iq" and stanza.attr.id == borrowed then
            stanza = st.clone(stanza)
            stanza.attr.id = nil
        end
        return stanza
    end, -10)
end)
