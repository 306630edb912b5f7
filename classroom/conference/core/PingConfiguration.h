#pragma once

#include "classroom/conference/routing/ConfParam.h"

/// The configuration text of a conference, which comes with the load balancer's answer.
class PingConfiguration
{
public:
    /// Takes licences and end time into the parameters. The text takes the place of the last one unless it names
    /// another audio codec: voice that is under way could not follow.
    void Take(const std::string &xml, ConfParam &param);
    [[nodiscard]] const std::string &GetText() const { return text; }
    /// That of the element "conf"; 0 when it names none.
    [[nodiscard]] std::uint32_t GetConfCodec() const;

private:
    bool Read(const std::string &xml, ConfParam &param);

    std::string text;
    std::uint32_t codec = 0;
};
