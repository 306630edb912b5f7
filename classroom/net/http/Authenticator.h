#pragma once

#include <string>
#include <string_view>

struct HttpCredentials {
    std::string userName;
    std::string password;
    bool takenAsBasic = false; // where they were taken this way, the next request can bring them unasked

    friend bool operator==(const HttpCredentials &left, const HttpCredentials &right) = default;
};

/// What a digest covers of the request that it belongs to.
struct HttpRequestLine {
    std::string_view method;
    std::string_view uri;
};

/// Of the challenges of one header, a line each: the first of a scheme that we speak, Basic or Digest. Empty for none.
[[nodiscard]] std::string_view ChooseChallenge(std::string_view challenges);
/// The value of the header that answers a challenge. Empty when there is no answer to it.
[[nodiscard]] std::string GenerateCredentials(std::string_view challenge, const HttpRequestLine &request,
                                              const HttpCredentials &credentials);
/// Basic can be answered without having been asked.
[[nodiscard]] bool CanPreAuthenticate(std::string_view challenge);
/// The last answer was right, only too old.
[[nodiscard]] bool IsStale(std::string_view challenge);
/// What the server calls the place that asks; empty when it does not say.
[[nodiscard]] std::string GetRealm(std::string_view challenge);
