-- Before a call its caller asks for the STUN servers and for a conference of the relay, which the local service holds,
-- and releases that afterwards.

local http = require "net.http"
local jid = require "util.jid"
local json = require "util.json"
local st = require "util.stanza"

local xmlns = "urn:xmpp:media-conference"
local address = module:get_option_string("service_address") .. "/calls/conferences"
local prefix = module:get_option_string("application_key"):lower() .. "_"

-- `write` fills the answer's query from what the service said.
local function ask(request, path, form, write)
    http.request(address .. path, { body = http.formencode(form) }, function(body, code)
        if code ~= 200 then
            return module:send(st.error_reply(request, "wait", "service-unavailable"))
        end
        local answer = st.reply(request):query(xmlns)
        write(answer, json.decode(body))
        module:send(answer)
    end)
end

local function join(request, parties)
    ask(request, "", parties, function(answer, conference)
        answer:tag("turnServerList")
        for _, server in ipairs(conference.turnServers) do
            answer:text_tag("turnServer", server)
        end
        answer:up()
        for _, party in ipairs({ "caller", "callee" }) do
            answer:tag("ConferencePacketExtension"):text_tag("username", parties[party])
            conference.rcode = conference.rcodes[party]
            for _, name in ipairs({ "conferenceId", "serverIp", "serverPort", "rcode", "channelId", "vchannelId" }) do
                if conference[name] then
                    answer:text_tag(name, tostring(conference[name]))
                end
            end
            answer:up()
        end
    end)
end

module:hook("iq-set/host/" .. xmlns .. ":query", function(event)
    local request = event.stanza
    local wish = request.tags[1]:get_child("ConferencePacketExtension") or st.stanza("none")
    local action, callee = wish:get_child_text("action"), wish:get_child_text("username")
    local caller = (jid.node(request.attr.from) or ""):sub(#prefix + 1)
    if (action == "join-p2p-voice" or action == "join-p2p-video") and callee then
        join(request, { caller = caller, callee = callee, video = action == "join-p2p-video" and "1" or "0" })
    elseif action == "remove-p2p" then
        ask(request, "/remove", { caller = caller, conferenceId = wish:get_child_text("conferenceId") }, function(answer)
            answer:tag("ConferencePacketExtension"):text_tag("result", "ok")
        end)
    else
        event.origin.send(st.error_reply(request, "modify", "bad-request"))
    end
    return true
end)
