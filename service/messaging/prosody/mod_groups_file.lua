-- Groups and chat rooms are kept in one file, groups.json, which the service's REST interface reads.
local groups = module:require "groups"
local array = require "util.array"
local json = require "util.json"

local path, records = "groups.json", {}

local function names(addresses)
    return array(addresses):map(groups.name_of)
end

local function record_of(room)
    local owner = groups.name_of(groups.with(room, { owner = true })[1])
    local nicknames = {}
    for address in room:each_affiliation() do
        nicknames[groups.name_of(address)] = room:get_registered_nick(address)
    end
    return {
        id = groups.name_of(room.jid), name = room:get_name() or "", description = room:get_description() or "",
        owner = owner,
        members = names(groups.people(room)):filter(function(name) return name ~= owner end),
        silenced = names(groups.with(room, { admin = true })),
        outcasts = names(groups.with(room, { outcast = true })),
        nicknames = next(nicknames) and nicknames or nil,
        public = room:get_public(), membersonly = not not room:get_members_only(),
        allowinvites = not not room:get_allow_member_invites(), maxusers = room._data.max_users or 200,
        anonymous = room._data.anonymous, chatroom = room._data.chatroom,
    }
end

local function restore(record)
    local room = groups.muc.create_room(groups.address_of(record.id, module.host), {
        name = record.name, description = record.description, persistent = true, hidden = not record.public or nil,
        members_only = record.membersonly or nil, allow_member_invites = record.allowinvites or nil,
        max_users = record.maxusers, anonymous = record.anonymous, chatroom = record.chatroom,
    })
    local function give(affiliation, list)
        for _, name in ipairs(list or {}) do
            local address, nickname = groups.address_of(name), (record.nicknames or {})[name]
            room._affiliations[address] = affiliation
            room._affiliation_data[address] = nickname and { reserved_nickname = nickname }
        end
    end
    give("member", not record.chatroom and record.members or nil)
    give("admin", record.silenced)
    give("outcast", record.outcasts)
    give("owner", { record.owner })
    records[room.jid] = record_of(room)
end

-- Before the answer to the change has left, and never half written.
local function write()
    local all = array()
    for _, record in pairs(records) do
        all:push(record)
    end
    all:sort(function(one, other) return one.id < other.id end)
    local file = assert(io.open(path .. "~", "w"))
    assert(file:write(json.encode(all)))
    assert(file:close())
    assert(os.rename(path .. "~", path))
end

local function save(room)
    if room and room:get_persistent() and not room.destroying then
        records[room.jid] = record_of(room)
        write()
    end
end

local file = assert(io.open(path))
for _, record in ipairs(assert(json.decode(file:read("a")))) do
    restore(record)
end
file:close()
write()

module:hook("muc-set-affiliation", function(event) save(event.room) end, -10)

for _, name in ipairs({ "muc-occupant-joined", "muc-occupant-left" }) do
    module:hook(name, function(event) save(event.room._data.chatroom and event.room) end, -10)
end

module:wrap_event("iq-set/bare/http://jabber.org/protocol/muc#owner:query", function(handlers, name, event)
    local result = handlers(name, event)
    save(groups.room_of(event.stanza))
    return result
end)

module:hook("muc-room-destroyed", function(event)
    records[event.room.jid] = nil
    write()
end, 10)
