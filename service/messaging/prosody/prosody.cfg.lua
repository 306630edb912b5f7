-- The chat server of the local service. What differs from a standard server is a module each, beside this file.
-- The domains are those of resources/configuration.json.

Include "settings.cfg.lua"

interfaces = { "127.0.0.1" }
network_settings = { nagle = false }
run_as_root = true
plugin_paths = { "." }
certificates = "."
ssl = { certificate = "certificate.pem", key = "key.pem" }
log = { warn = "*console" }

authentication = "service"
modules_disabled = { "s2s", "s2s_auth_certs", "offline" }
modules_enabled = {
    "tls", "saslauth", "roster", "disco", "ping",

    "block_list",
    "compress",
    "confirm_sends",
    "errors_with_codes",
    "friends",
    "iq_without_id",
    "keep_until_received",
    "present_at_bind",
    "sample_messages",
    "service_news",
}

VirtualHost "localhost"

Component "echo.localhost" "echo"

Component "media.localhost" "media_conference"

Component "conference.localhost" "muc"
    modules_enabled = { "groups_delivery", "groups_file", "groups_members", "groups_settings" }
    storage = "memory"
    muc_room_cache_size = 100000
    muc_tombstones = false
