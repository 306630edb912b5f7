#include "classroom/room/playback/LodId.h"

#include "classroom/base/TextUtils.h"

#include <algorithm>

// A name may have stars of its own, so what follows it is counted from the end.
LodId LodId::Parse(std::string_view id)
{
    const auto takeFirst = [&id] {
        const std::string_view field = id.substr(0, id.find('*'));
        id.remove_prefix(std::min(field.size() + 1, id.size()));
        return field;
    };
    const std::string_view kind = takeFirst();
    LodId parts{kind == "relay" ? LOD_RELAY : kind == "local" ? LOD_LOCAL : LOD_SERVER, LeadingNumber(takeFirst())};
    std::string_view name = id;
    for (int field = 0; field < (parts.type == LOD_RELAY ? 3 : 1); ++field)
        name = name.substr(0, name.rfind('*'));
    parts.name = name;
    parts.url = id.substr(std::min(name.size() + 1, id.size()));
    return parts;
}

std::string LodId::Make() const
{
    const std::string kind = type == LOD_RELAY ? "relay" : type == LOD_LOCAL ? "local" : "server";
    return kind + '*' + std::to_string(owner) + '*' + name + '*' + url;
}
