-- Passes on what the local service has to tell: command messages, and friendships that have begun or ended there.
local json = require "util.json"
local new_id = require "util.id".medium
local rosters = require "core.rostermanager"
local st = require "util.stanza"
local websocket = require "net.websocket"

local address = module:get_option_string("service_address"):gsub("^http", "ws") .. "/chat-server/news"
local prefix, host = module:get_option_string("application_key"):lower() .. "_", module.host

local function address_of(name)
    return prefix .. name .. "@" .. host
end

local function set_contact(name, other, exists)
    local user, contact = prefix .. name, address_of(other)
    local roster = rosters.load_roster(user, host)
    roster[contact] = exists and { subscription = "both", groups = {} } or nil
    rosters.save_roster(user, host, roster)
    rosters.roster_push(user, host, contact)
end

local kinds = {}

function kinds.friendship(news)
    set_contact(news.one, news.other, news.exists)
    set_contact(news.other, news.one, news.exists)
end

function kinds.command(news)
    local body = json.encode({
        from = "admin", to = news.to, bodies = { { type = "cmd", action = news.ext.show_type } }, ext = news.ext,
    })
    module:send(st.message({ type = "chat", id = new_id(), from = address_of("admin"), to = address_of(news.to) }, body))
end

local last, link = 0, nil

-- The service goes on from there.
local function tell_last()
    link:send(last)
end

-- A link on which nothing comes for 14 minutes would be closed: the service has to answer a ping.
module:add_timer(0, function()
    if link and link.readyState ~= 3 then
        link:send("", 0x9)
    else
        link = websocket.connect(address, nil, {
            onopen = tell_last,
            onmessage = function(_, text)
                local news = json.decode(text)
                last = news.number
                kinds[news.kind](news)
                tell_last()
            end,
        })
    end
    return 5
end)
