/*
 * Keeps a table of granted bits by role, read from XML, and works out from it what a role may do.
 * Both a new table and a change of the own role end in GetPriviledge, whose result goes to the
 * sink. The own role is remembered between the two, so they may come in either order.
 */
#include "classroom/room/base/PrvgStrategy.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/room/base/XmlMessage.h"

#include <algorithm>
#include <utility>

bool PrvgStrategy::Load(std::string_view xml)
{
    UC_LOG(Info, "PrvgStrategy::Load() xml size = " << xml.size() << " this=" << this);
    roles.clear();
    if (xml.empty())
        UC_LOG(Info, "PrvgStrategy  Init Error (table not init) this=" << this);
    else
        Read(xml);
    // The sink is told even when the text was empty or had no table, so that rights from the old
    // table do not linger.
    sink.OnMyPriviledge(GetPriviledge(myRole));
    return !xml.empty();
}

void PrvgStrategy::Read(std::string_view xml)
{
    const XmlDocument document(xml);
    const XmlView table = document.child("globalpriviledge");
    if (!table)
        UC_LOG(Info, "PrvgStrategy::Load Error : not find (globalpriviledge) this=" << this);
    else if (!table.child("priviledge"))
        UC_LOG(Info, "PrvgStrategy::Load Error : not find node (priviledge) this=" << this);
    for (const XmlView privilege : table.children("priviledge")) {
        const std::string id = privilege.attribute("id");
        // Item finds or makes the place, so a later entry for the same role and id overwrites the
        // earlier one.
        for (const XmlView role : privilege.children("role"))
            Item(role.number("type"), id) = {id, role.attribute("granted") == "true", privilege.number("bit")};
    }
}

PrvgStrategy::PrvgItem &PrvgStrategy::Item(std::int32_t type, const std::string &id)
{
    const auto role = std::ranges::find_if(roles, [&](const PrvgRole &each) { return each.type & type; });
    auto &items = (role != roles.end() ? *role : roles.emplace_back(PrvgRole{type})).items;
    const auto item = std::ranges::find(items, id, &PrvgItem::id);
    return item != items.end() ? *item : items.emplace_back();
}

void PrvgStrategy::UpdateMyRole(std::int32_t role)
{
    UC_LOG(Info, "PrvgStrategy::UpdateMyRole() this=" << this);
    // The new role is stored before the sink hears of it, and an unchanged role tells nothing.
    if (std::exchange(myRole, role) != role)
        sink.OnMyPriviledge(GetPriviledge(role));
}

std::uint64_t PrvgStrategy::GetPriviledge(std::int32_t role) const
{
    std::uint64_t bits = 0;
    // The result joins the grants of each entry that shares a role bit: role 3 takes those of
    // types 1 and 2. Masking with 63 keeps the shift within 64 bits, so bit 5 adds 0x20.
    for (const PrvgRole &each : roles)
        for (const PrvgItem &item : each.items)
            if (each.type & role && item.granted)
                bits |= std::uint64_t(1) << (item.bit & 63);
    return bits;
}
