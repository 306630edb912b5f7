-- Friendships are the local service's: a roster is brought in line with them whenever it is asked for, and the service
-- is told of those that begin or end here. Every session hears of changes, whether it has asked for its roster or not.
local async = require "util.async"
local http = require "net.http"
local jid = require "util.jid"
local json = require "util.json"
local rosters = require "core.rostermanager"
local sessions = require "core.sessionmanager"

local address = module:get_option_string("service_address") .. "/chat-server/"
local prefix, host = module:get_option_string("application_key"):lower() .. "_", module.host

local function name_of(contact)
    return (jid.node(contact) or ""):sub(#prefix + 1)
end

-- Nil when the service does not say.
local function ask(path, fields)
    local options = { body = json.encode(fields), headers = { ["Content-Type"] = "application/json" } }
    local response = async.wait_for(http.request(address .. path, options))
    return response and response.code == 200 and json.decode(response.body) or nil
end

local function are_friends(user, contact)
    local item = rosters.load_roster(user, host)[contact]
    return item ~= nil and item.subscription == "both"
end

module:hook("resource-bind", function(event)
    event.session.interested = true
end)

module:hook("iq/self/jabber:iq:roster:query", function(event)
    local origin, mutual = event.origin, {}
    if event.stanza.attr.type ~= "get" then
        return
    end
    for contact, item in pairs(origin.roster) do
        if contact and item.subscription == "both" then
            mutual[name_of(contact)] = true
        end
    end
    local friends, is_changed = ask("friends", { username = name_of(origin.full_jid), contacts = mutual }), false
    for name, is_friend in pairs(friends or {}) do
        if is_friend ~= (mutual[name] or false) then
            origin.roster[prefix .. name .. "@" .. host] = is_friend and { subscription = "both", groups = {} } or nil
            is_changed = true
        end
    end
    if is_changed then
        rosters.save_roster(origin.username, host, origin.roster)
    end
end, 10)

local function telling_service(contact_of)
    return function(handlers, name, event)
        local user, contact = event.origin.username, contact_of(event.stanza)
        if not user or not contact then
            return handlers(name, event)
        end
        local before = are_friends(user, contact)
        local result = handlers(name, event)
        if are_friends(user, contact) ~= before then
            ask("friendship", { one = name_of(event.origin.full_jid), other = name_of(contact), exists = not before })
        end
        return result
    end
end

module:wrap_event("pre-presence/bare", telling_service(function(presence)
    return (presence.attr.type or ""):find("subscribe") and jid.bare(presence.attr.to)
end))

module:wrap_event("iq/self/jabber:iq:roster:query", telling_service(function(iq)
    local item = iq.attr.type == "set" and iq.tags[1]:get_child("item")
    return item and jid.prep(item.attr.jid)
end))

-- The client tells a refusal from a removal by the push, so that comes first.
module:hook("presence/bare", function(event)
    local stanza = event.stanza
    if stanza.attr.type ~= "unsubscribed" or not stanza.attr.to then
        return
    end
    local user, contact = jid.node(stanza.attr.to), jid.bare(stanza.attr.from)
    if rosters.process_inbound_subscription_cancellation(user, host, contact) then
        rosters.roster_push(user, host, contact)
        sessions.send_to_interested_resources(user, host, stanza)
    end
    return true
end, 10)
