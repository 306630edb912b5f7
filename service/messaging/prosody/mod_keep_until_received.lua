-- A message is kept on disk until its receiver's automatic receipt comes, and is sent again at every login until then.
-- The receipts themselves go no further.

local datamanager = require "util.datamanager"
local jid = require "util.jid"
local new_id = require "util.id".medium
local now = require "util.time".now
local st = require "util.stanza"
local user_exists = require "core.usermanager".user_exists
local xml = require "util.xml"

local host, store = module.host, "waiting"

-- A mailbox holds its letters by a number that counts up, and the numbers by id: acknowledgements share their ids.
local function put(box, letter)
    box.last, box.count = box.last + 1, box.count + 1
    box.letters[box.last] = letter
    box.numbers[letter.id] = box.numbers[letter.id] or {}
    table.insert(box.numbers[letter.id], box.last)
end

local function take(box, id)
    local numbers = box.numbers[id]
    if not numbers then
        return false
    end
    box.letters[table.remove(numbers, 1)] = nil
    box.numbers[id] = numbers[1] and numbers
    box.count = box.count - 1
    return true
end

-- On disk it is a journal of what was put and taken, which ends when the box is empty.
local boxes = setmetatable({}, {
    __index = function(all, user)
        local box = { letters = {}, numbers = {}, last = 0, count = 0 }
        for _, entry in ipairs(datamanager.list_load(user, host, store) or {}) do
            if entry.taken then take(box, entry.taken) else put(box, entry) end
        end
        all[user] = box
        return box
    end,
})

local function stamp(time)
    return os.date("!%Y-%m-%dT%H:%M:%S", math.floor(time)) .. (".%03dZ"):format(math.floor(time % 1 * 1000))
end

local function gets_receipt(message)
    local kind = message.attr.type
    return kind == nil or kind == "normal" or kind == "notify"
        or (kind == "chat" or kind == "groupchat") and message:get_child("body") ~= nil
end

-- A letter that its receiver cannot read would end that stream at every login. Written out, one may be far larger
-- than it came, or no XML any more.
local function is_readable(text)
    return #text <= 2 * 1024 * 1024 and xml.parse(text) ~= nil
end

module:hook("message/bare", function(event)
    local origin, message = event.origin, event.stanza
    if not gets_receipt(message) then
        return
    end
    message.attr.to = message.attr.to or jid.bare(origin.full_jid)
    message.attr.id = message.attr.id or new_id()
    local user = jid.node(message.attr.to)
    if not user_exists(user, host) then
        origin.send(st.error_reply(message, "cancel", "item-not-found"))
        return true
    end
    local box, letter = boxes[user], { id = message.attr.id, stamp = stamp(event.time or now()), xml = tostring(message) }
    if not is_readable(letter.xml) then
        origin.send(st.error_reply(message, "modify", "bad-request"))
        return true
    end
    if not datamanager.list_append(user, host, store, letter) then
        origin.send(st.error_reply(message, "wait", "resource-constraint"))
        return true
    end
    put(box, letter)
    local online = prosody.bare_sessions[message.attr.to]
    for _, session in pairs(online and online.sessions or {}) do
        if session.presence then
            session.send(message)
        end
    end
    return true
end, -0.5) -- after whatever may refuse it, before the standard delivery

module:hook("message/offline/broadcast", function(event)
    local box, numbers = boxes[event.origin.username], {}
    for number in pairs(box.letters) do
        table.insert(numbers, number)
    end
    table.sort(numbers)
    for _, number in ipairs(numbers) do
        local letter = box.letters[number]
        event.origin.send(xml.parse(letter.xml):tag("delay", { xmlns = "urn:xmpp:delay", from = host, stamp = letter.stamp }))
    end
    return true
end)

local function swallow_receipt(event)
    local received = event.stanza:get_child("received", "urn:xmpp:receipts")
    if not received then
        return
    end
    local user = event.origin.username
    local box = boxes[user]
    if take(box, received.attr.id or "") then
        if box.count == 0 then
            os.remove(datamanager.getpath(user, host, store, "list"))
        else
            datamanager.list_append(user, host, store, { taken = received.attr.id })
        end
    end
    return true
end

for _, receiver in ipairs({ "bare", "full", "host" }) do
    module:hook("pre-message/" .. receiver, swallow_receipt, 10)
end
