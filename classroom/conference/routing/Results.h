#pragma once

#include <cstdint>

/// Results of joining and registering, beside those that servers and the engine's errors bring.
enum ConfResult : int {
    CONF_RESULT_CANNOT_CONNECT = 7,
    CONF_RESULT_LOST = 8,
    CONF_RESULT_ALSO_OK = 9,
    CONF_RESULT_FAILOVER = 0x1000, // a bit: this server knows nothing of what went before
};

constexpr bool IsSuccess(std::uint32_t result) { return result == 0 || result == CONF_RESULT_ALSO_OK; }
