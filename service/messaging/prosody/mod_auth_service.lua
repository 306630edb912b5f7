-- Accounts and passwords are the local service's. Addresses are named "organisation#application_name".

local async = require "util.async"
local http = require "net.http"
local json = require "util.json"
local modulemanager = require "core.modulemanager"
local new_sasl = require "util.sasl".new

local address = module:get_option_string("service_address") .. "/chat-server/account"
local prefix = module:get_option_string("application_key"):lower() .. "_"
local probe_password = module:get_option_string("probe_password")

-- Nil when the service does not say.
local function ask(user, password)
    if user:sub(1, #prefix) ~= prefix then
        return { exists = false }
    end
    local body = json.encode({ username = user:sub(#prefix + 1), password = password })
    local response = async.wait_for(http.request(address, { body = body, headers = { ["Content-Type"] = "application/json" } }))
    return response and response.code == 200 and json.decode(response.body) or nil
end

-- The service logs in as "probe" to learn that the server is whole.
local function is_whole()
    for _, host in ipairs({ module.host, "conference." .. module.host }) do
        for name in module:context(host):get_option_set("modules_enabled") do
            if not modulemanager.is_loaded(host, name) then
                return false
            end
        end
    end
    return true
end

local known = {}
local provider = {}

-- In doubt an account exists, so that no message is turned away for a service that is down.
function provider.user_exists(user)
    if known[user] or not async.ready() then
        return true
    end
    local answer = ask(user)
    known[user] = answer and answer.exists
    return not answer or answer.exists
end

function provider.get_sasl_handler()
    local is_down
    local handler = new_sasl(module.host, {
        plain_test = function(_, user, password)
            if user == "probe" then
                return password == probe_password and is_whole(), true
            end
            local answer = ask(user, password)
            is_down = not answer
            return answer and answer.accepted, true
        end,
    })
    -- A service that is down is not a wrong password: the client would forget a good one.
    local process = handler.process
    function handler:process(message)
        local status, detail, text = process(self, message)
        if is_down then
            return "failure", "temporary-auth-failure"
        end
        return status, detail, text
    end
    return handler
end

module:provides("auth", provider)
