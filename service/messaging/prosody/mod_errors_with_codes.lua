-- The client goes by the number of an error (XEP-0086), and knows a refused IQ or presence by what the error quotes.

local cache = require "util.cache"
local filters = require "util.filters"
local st = require "util.stanza"

local codes = {
    ["bad-request"] = 400, ["jid-malformed"] = 400, ["unexpected-request"] = 400,
    ["not-authorized"] = 401, ["forbidden"] = 403,
    ["item-not-found"] = 404, ["recipient-unavailable"] = 404, ["remote-server-not-found"] = 404,
    ["not-allowed"] = 405, ["not-acceptable"] = 406,
    ["registration-required"] = 407, ["subscription-required"] = 407,
    ["conflict"] = 409, ["gone"] = 302, ["redirect"] = 302,
    ["feature-not-implemented"] = 501, ["service-unavailable"] = 503, ["remote-server-timeout"] = 504,
}

local function key(stanza, peer)
    return stanza.name .. " " .. (stanza.attr.id or (peer or ""):lower())
end

filters.add_filter_hook(function(session)
    local requests = cache.new(100)
    filters.add_filter(session, "stanzas/in", function(stanza)
        if stanza.name == "iq" or stanza.name == "presence" then
            requests:set(key(stanza, stanza.attr.to), st.clone(stanza))
        end
        return stanza
    end)
    filters.add_filter(session, "stanzas/out", function(stanza)
        if not stanza.attr or stanza.attr.type ~= "error" or not stanza:get_child("error") then
            return stanza
        end
        stanza = st.clone(stanza)
        local error, _, condition = stanza:get_child("error"), stanza:get_error()
        error.attr.code = error.attr.code or tostring(codes[condition] or 500)
        local request = requests:get(key(stanza, stanza.attr.from))
        for _, child in ipairs(request and request.tags or {}) do
            if not stanza:get_child(child.name, child.attr.xmlns) then
                stanza:add_direct_child(child)
            end
        end
        return stanza
    end)
end)
