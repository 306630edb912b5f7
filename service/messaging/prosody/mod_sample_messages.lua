-- Messages that the service has laid into samples.json wait for their receivers, as if they had been sent a while ago.
local json = require "util.json"
local new_id = require "util.id".medium
local st = require "util.stanza"

local path, host = "samples.json", module.host
local prefix = module:get_option_string("application_key"):lower() .. "_"

local function address_of(name)
    return name == "bot" and "bot@echo." .. host or prefix .. name .. "@" .. host
end

local function letter_of(sample)
    local from = sample.group and ("%s%s@conference.%s/%s"):format(prefix, sample.group, host, sample.from)
        or address_of(sample.from)
    local payload = { from = sample.from, to = sample.group or sample.to, bodies = { sample.body } }
    local kind = sample.group and "groupchat" or "chat"
    return st.message({ type = kind, id = new_id(), from = from, to = address_of(sample.to) }, json.encode(payload))
end

module:hook_global("server-started", function()
    local file = io.open(path)
    if not file then
        return
    end
    local samples = json.decode(file:read("*a"))
    file:close()
    for _, sample in ipairs(samples) do
        local sent = os.time() - 60 * sample.minutesAgo
        module:fire_event("message/bare", { origin = prosody.hosts[host], stanza = letter_of(sample), time = sent })
    end
    os.remove(path)
end)
