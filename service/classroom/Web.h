#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <optional>
#include <string>

namespace service::classroom {

struct WebRequest {
    /// From what stands between the method and the version in a request line.
    explicit WebRequest(std::string_view target);

    std::string text(const std::string &name) const; ///< empty when the query has none
    std::uint64_t number(const std::string &name) const;

    std::string path;
    std::map<std::string, std::string> query;
    std::string body; ///< of a POST
};

struct WebAnswer {
    std::string body{};
    int status = 200;
};

/// Without an answer the client is left waiting.
using WebHandler = std::function<std::optional<WebAnswer>(const WebRequest &request)>;

}
