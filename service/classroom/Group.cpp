/*
 * Keeps the shared resources and tokens of a group and matches them with channels on the
 * switchboard. Updates go through apply, which opens or closes channels as needed and returns what
 * was really done, for the templates in the header to send to the users. Neither apply nor
 * changeToken asks whether the sender may do this: for attendees isOpenTo has to be asked first.
 */
#include "service/classroom/Group.h"

namespace service::classroom {

namespace {

// Type and description make the identity. Id and owner stay out of it, as one who asks for a
// channel does not know its id yet.
bool isSame(const ResourceItem &one, const ResourceItem &other)
{
    return one.type == other.type && one.description == other.description;
}

}

Group::~Group()
{
    for (const ResourceItem &resource : resources)
        if (resource.type == RESOURCE_CHANNEL)
            board.closeChannel(resource.id);
}

bool Group::reaches(std::uint32_t destination) const
{
    return destination == id || has(destination) || std::ranges::any_of(resources, [&](const ResourceItem &each) {
               return each.type == RESOURCE_CHANNEL && each.id == destination;
           });
}

bool Group::isOpenTo(std::uint32_t attendee, const ResourceUpdate &update) const
{
    const ResourceItem &wanted = update.resource;
    const auto held = std::ranges::find_if(resources, [&](const ResourceItem &each) { return isSame(each, wanted); });
    const bool isThere = held != resources.end(), isHis = isThere && held->owner == attendee;
    // What is missing or held by somebody else is not his to remove.
    if (update.action == UT_REMOVE)
        return isHis;
    const bool isAsked = isThere && update.action == UT_ADD && wanted.type == RESOURCE_CHANNEL;
    const auto isNobodys = [](const ResourceItem &each) { return baseOf(each.owner) == 0 || each.owner == noId; };
    const auto isAlike = [&](const ResourceItem &each) {
        return (each.type == RESOURCE_CHANNEL) == (wanted.type == RESOURCE_CHANNEL)
            && (isNobodys(wanted) ? isNobodys(each) : each.owner == attendee);
    };
    // Channels and other resources are counted apart. What is nobody's has one allowance that all
    // attendees share, so no one gets round his own by leaving out his name.
    const bool hasRoom = std::ranges::count_if(resources, isAlike) < mostOfAttendee;
    // Only something new needs room. Even of his own he cannot make another user the owner.
    return isAsked || ((isThere ? isHis : hasRoom) && (isNobodys(wanted) || wanted.owner == attendee));
}

void Group::addChannel(const std::string &name, std::uint32_t channel)
{
    resources.push_back({.type = RESOURCE_CHANNEL, .description = name, .id = channel});
}

std::vector<ResourceUpdate> Group::apply(const std::vector<ResourceUpdate> &updates)
{
    std::vector<ResourceUpdate> made;
    // Done one by one, so a later update sees the effect of an earlier one. Those that come to
    // nothing drop out.
    for (const ResourceUpdate &update : updates)
        if (const auto change = apply(update))
            made.push_back(*change);
    return made;
}

std::optional<ResourceUpdate> Group::apply(ResourceUpdate update)
{
    ResourceItem &wanted = update.resource;
    const bool isChannel = wanted.type == RESOURCE_CHANNEL;
    if (update.action > UT_MODIFY || (isChannel && wanted.description.starts_with("GEN_")))
        return std::nullopt;
    const auto known = std::ranges::find_if(resources, [&](const ResourceItem &each) { return isSame(each, wanted); });
    if (known == resources.end()) {
        if (update.action == UT_REMOVE)
            return std::nullopt;
        // The id is set before the item is stored, so that both the list and the answer carry it.
        if (isChannel)
            wanted.id = board.openChannel(wanted.description.starts_with("VIDEO_") ? wanted.owner : 0);
        if (isChannel && wanted.id == 0)
            return std::nullopt;
        // Goes out as an add even if a modification was asked for, since nobody has it yet.
        return ResourceUpdate{UT_ADD, resources.emplace_back(wanted)};
    }
    if (update.action == UT_REMOVE) {
        // Copied before the erase, so that the users are told the id and owner on record, not
        // those in the request.
        wanted = *known;
        if (isChannel)
            board.closeChannel(known->id);
        resources.erase(known);
    } else if (isChannel) {
        wanted = *known; // who asks for a channel that is there learns its id
    } else {
        update.action = UT_MODIFY; // clients drop an add of what they have
        *known = wanted;
    }
    return update;
}

std::uint32_t Group::changeToken(const CTokenInfo &wanted, bool isPersonal)
{
    const auto held = tokens.find(wanted.name);
    const bool isOthers = held != tokens.end() && held->second.info.owner != wanted.owner;
    // Nobody takes over a token that another holds, but one that is not personal he may remove. So
    // if 7 holds such a token, 9 has to clear it first and can then set it.
    if (isOthers && (wanted.set || held->second.isPersonal))
        return UC_ERROR_ALREADY_EXISTS;
    if (wanted.set)
        tokens[wanted.name] = {wanted, isPersonal};
    else if (tokens.erase(wanted.name) == 0)
        return UC_ERROR_NOT_FOUND;
    return UC_OK;
}

}
