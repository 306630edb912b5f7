#pragma once

#include "classroom/room/base/UserInfo.h"

#include <string_view>
#include <vector>

class PrvgStrategySink
{
public:
    virtual void OnMyPriviledge(std::uint64_t bits) = 0;

protected:
    ~PrvgStrategySink() = default;
};

/// The table of what each role may do. It tells its sink what follows for the own role.
class PrvgStrategy
{
public:
    explicit PrvgStrategy(PrvgStrategySink &sink) : sink(sink) {}

    /// Replaces the table by a "globalpriviledge" element. False only for an empty text.
    bool Load(std::string_view xml);
    void UpdateMyRole(std::int32_t role);
    [[nodiscard]] std::uint64_t GetPriviledge(std::int32_t role) const;

private:
    struct PrvgItem {
        std::string id{};
        bool granted = false;
        std::int32_t bit = 0;
    };
    struct PrvgRole {
        std::int32_t type = 0;
        std::vector<PrvgItem> items{};
    };

    void Read(std::string_view xml);
    PrvgItem &Item(std::int32_t type, const std::string &id);

    PrvgStrategySink &sink;
    std::vector<PrvgRole> roles;
    std::int32_t myRole = ROLE_ATTENDEE;
};
