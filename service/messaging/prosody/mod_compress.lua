-- Stream compression with zlib (XEP-0138), for a client that has logged in.

local add_filter = require "util.filters".add_filter
local st = require "util.stanza"
local zlib = require "zlib"

local protocol = "http://jabber.org/protocol/compress"

module:hook("stream-features", function(event)
    if event.origin.username and not event.origin.is_zipped then
        event.features:tag("compression", { xmlns = "http://jabber.org/features/compress" }):text_tag("method", "zlib"):up()
    end
end)

module:hook("stanza/" .. protocol .. ":compress", function(event)
    local session = event.origin
    if not session.username or session.is_zipped or event.stanza:get_child_text("method") ~= "zlib" then
        session.send(st.stanza("failure", { xmlns = protocol }):tag("unsupported-method"))
        return true
    end
    session.send(st.stanza("compressed", { xmlns = protocol }))
    session.is_zipped = true
    session:reset_stream()

    local deflate, inflate = zlib.deflate(), zlib.inflate()
    add_filter(session, "bytes/out", function(bytes)
        return (deflate(bytes, "sync"))
    end)
    add_filter(session, "bytes/in", function(bytes)
        local ok, plain = pcall(inflate, bytes)
        if ok then
            return plain
        end
        session:close("undefined-condition")
    end)
    return true
end)
