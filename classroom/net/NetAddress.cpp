#include "classroom/net/NetAddress.h"

#include "classroom/base/Error.h"
#include "classroom/base/LogWrapper.h"

#include <arpa/inet.h>

#include <array>
#include <charconv>

CNetAddress::CNetAddress(const sockaddr_in &address) : ip(address.sin_addr.s_addr), port(ntohs(address.sin_port)) {}

int CNetAddress::Set(std::string_view text)
{
    std::uint16_t number = text.find("http://") != text.npos ? 80 : text.find("https://") != text.npos ? 443 : 0;
    std::string_view rest = text;
    if (const auto scheme = rest.find("://"); scheme != rest.npos)
        rest.remove_prefix(scheme + 3);
    rest = rest.substr(0, rest.find_first_of("/?"));
    const auto colon = rest.find(':');
    if (colon != rest.npos) {
        const auto parsed = std::from_chars(rest.data() + colon + 1, rest.data() + rest.size(), number);
        UC_CHECK(parsed.ec == std::errc(), UC_ERROR_INVALID_ARGUMENT);
    } else if (number == 0) {
        UC_LOG(Warn, "CNetAddress::Set, unknow IpAddrAndPort=" << rest);
    }
    const std::string_view name = rest.substr(0, colon);
    UC_CHECK(name.size() < 256, UC_ERROR_WRONG_STATE);
    *this = CNetAddress(std::string(name), number);
    return UC_OK;
}

sockaddr_in CNetAddress::GetSocketAddress() const
{
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_port = htons(port);
    address.sin_addr.s_addr = ip;
    return address;
}

std::string CNetAddress::ToString(std::uint16_t defaultPort) const
{
    return port == defaultPort ? GetHost() : GetHost() + ':' + std::to_string(port);
}

std::string CNetAddress::IpToString(std::uint32_t ip)
{
    std::array<char, INET_ADDRSTRLEN> text;
    return inet_ntop(AF_INET, &ip, text.data(), text.size());
}
