#pragma once

#include <cstdint>
#include <string>

/// The ISP code of a data centre that every provider reaches equally well.
constexpr std::uint32_t ISP_ANY = 128;

/// A data centre, with a small page by which to measure the way there.
struct IDCEntry {
    std::string url;
    std::string id;
    std::uint16_t ispFlags = 0;

    /// The first of its providers.
    [[nodiscard]] std::uint32_t GetISPCode() const
    {
        const unsigned providers = ispFlags & 7u;
        return ispFlags == ISP_ANY ? ISP_ANY : providers & -providers;
    }
};

class IIDCCheckResult
{
public:
    /// The check may be deleted in this call. `elapsed` is in milliseconds, and 0 when nothing was measured.
    virtual void OnIDCResult(const std::string &id, std::uint32_t ispCode, std::uint32_t elapsed) = 0;

protected:
    ~IIDCCheckResult() = default;
};
