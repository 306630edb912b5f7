#include "classroom/net/http/Authenticator.h"

#include "classroom/base/TextUtils.h"

#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <map>
#include <stdexcept>

namespace {

using Parameters = std::map<std::string_view, std::string_view, LessNoCase>;

std::string_view scheme(std::string_view challenge) { return challenge.substr(0, challenge.find(' ')); }

// The name=value pairs behind the scheme; none at all when one is cut off.
Parameters parseChallenge(std::string_view challenge)
{
    Parameters parameters;
    std::string_view rest = challenge.substr(scheme(challenge).size());
    const auto skip = [&rest](std::string_view characters) {
        rest.remove_prefix(std::min(rest.find_first_not_of(characters), rest.size()));
        return !rest.empty();
    };
    while (skip(" \t,")) {
        const std::string_view name = rest.substr(0, rest.find_first_of(" \t="));
        rest.remove_prefix(name.size());
        if (!skip(" \t="))
            return {};
        const bool quoted = rest[0] == '"';
        if (quoted)
            rest.remove_prefix(1);
        const std::size_t end = quoted ? rest.find('"') : std::min(rest.find_first_of(" \t,"), rest.size());
        if (end == std::string_view::npos)
            return {};
        parameters[name] = rest.substr(0, end);
        rest.remove_prefix(end + quoted);
    }
    return parameters;
}

bool offers(std::string_view list, std::string_view wanted)
{
    while (!list.empty()) {
        const std::size_t end = std::min(list.find_first_of(" \t,"), list.size());
        if (EqualNoCase(list.substr(0, end), wanted))
            return true;
        list.remove_prefix(std::min(end + 1, list.size()));
    }
    return false;
}

std::string quote(std::string_view text)
{
    std::string quoted = "\"";
    for (char c : text) {
        if (c == '"' || c == '\\')
            quoted += '\\';
        quoted += c;
    }
    return quoted + '"';
}

std::string makeClientNonce()
{
    std::array<unsigned char, 16> random;
    if (RAND_bytes(random.data(), int(random.size())) != 1)
        throw std::runtime_error("OpenSSL has no random numbers");
    std::string nonce;
    for (unsigned char byte : random)
        nonce += "0123456789abcde"[byte % 15];
    return nonce;
}

std::string join(std::initializer_list<std::string_view> parts)
{
    std::string text;
    for (std::string_view part : parts)
        text.append(text.empty() ? "" : ":").append(part);
    return text;
}

std::string answerBasic(const HttpCredentials &credentials)
{
    return "Basic " + Base64Encode(credentials.userName + ":" + credentials.password);
}

std::string answerDigest(std::string_view challenge, const HttpRequestLine &request, const HttpCredentials &credentials)
{
    Parameters asked = parseChallenge(challenge);
    const std::string_view algorithm = asked["algorithm"], realm = asked["realm"], nonce = asked["nonce"];
    const bool session = EqualNoCase(algorithm, "MD5-sess");
    if (nonce.empty() || (!algorithm.empty() && !session && !EqualNoCase(algorithm, "MD5")))
        return {};

    const bool protects = offers(asked["qop"], "auth");
    const std::string count = "00000001"; // each nonce is answered once
    const std::string clientNonce = makeClientNonce();
    std::string user = MD5Digest(join({credentials.userName, realm, credentials.password}));
    if (session)
        user = MD5Digest(join({user, nonce, clientNonce}));
    const std::string target = MD5HexString(join({request.method, request.uri}));
    const std::string response =
        MD5HexString(protects ? join({HexString(user), nonce, count, clientNonce, "auth", target})
                              : join({HexString(user), nonce, target}));

    std::string answer = "Digest username=" + quote(credentials.userName);
    const auto add = [&answer](std::string_view name, std::string_view value) {
        answer.append(", ").append(name).append("=").append(value);
    };
    const auto addQuoted = [&add](std::string_view name, std::string_view value) {
        add(name, std::string("\"").append(value).append("\""));
    };
    addQuoted("realm", realm);
    addQuoted("nonce", nonce);
    add("uri", quote(request.uri));
    if (!algorithm.empty())
        add("algorithm", session ? "MD5-sess" : "MD5");
    addQuoted("response", response);
    if (!asked["opaque"].empty())
        addQuoted("opaque", asked["opaque"]);
    if (protects) {
        add("qop", "auth");
        add("nc", count);
        addQuoted("cnonce", clientNonce);
    }
    return answer;
}

} // namespace

std::string_view ChooseChallenge(std::string_view challenges)
{
    while (!challenges.empty()) {
        const std::string_view line = challenges.substr(0, challenges.find('\n'));
        if (EqualNoCase(scheme(line), "Basic") || EqualNoCase(scheme(line), "Digest"))
            return line;
        challenges.remove_prefix(std::min(line.size() + 1, challenges.size()));
    }
    return {};
}

std::string GenerateCredentials(std::string_view challenge, const HttpRequestLine &request,
                                const HttpCredentials &credentials)
{
    if (credentials.userName.empty())
        return {};
    if (CanPreAuthenticate(challenge))
        return answerBasic(credentials);
    return EqualNoCase(scheme(challenge), "Digest") ? answerDigest(challenge, request, credentials) : std::string();
}

bool CanPreAuthenticate(std::string_view challenge) { return EqualNoCase(scheme(challenge), "Basic"); }

bool IsStale(std::string_view challenge) { return EqualNoCase(parseChallenge(challenge)["stale"], "true"); }

std::string GetRealm(std::string_view challenge) { return std::string(parseChallenge(challenge)["realm"]); }
