#pragma once

#include "service/classroom/Switchboard.h"

namespace service::classroom {

/// What a room and a session have alike: registered users who share resources, tokens and user data.
class Group
{
public:
    Group(const Group &) = delete;

    bool has(std::uint32_t user) const { return users.contains(user); }

    const std::uint32_t id;
    std::vector<ResourceItem> resources;

protected:
    /// Channels, and as many others: there are few channels, and everybody is sent all resources.
    static constexpr int mostOfAttendee = 16;

    /// To one of its own users or channels, or to itself. Elsewhere nobody would know the sender, and clients take one
    /// whom they do not know for the server.
    bool reaches(std::uint32_t destination) const;
    /// An attendee adds what is missing, in his own name or in nobody's, and changes only what is his. Of a channel
    /// that is there he may ask the id.
    bool isOpenTo(std::uint32_t attendee, const ResourceUpdate &update) const;

    Group(std::uint32_t id, Switchboard &board) : id(id), board(board) {}
    ~Group();

    void addChannel(const std::string &name, std::uint32_t channel);
    /// Returns the changes as they were made: channels get their ids here.
    std::vector<ResourceUpdate> apply(const std::vector<ResourceUpdate> &updates);

    template <class Unit>
    void tellAll(const Unit &unit) const
    {
        for (const std::uint32_t user : users)
            board.send(user, unit);
    }

    template <class Answer>
    void updateResources(std::uint32_t source, const std::vector<ResourceUpdate> &updates)
    {
        if (const Answer answer{.source = source, .updates = apply(updates)}; !answer.updates.empty())
            tellAll(answer);
    }

    template <class Answer, class Request>
    void setToken(const Request &request)
    {
        Answer answer{.source = id, .name = request.name, .description = request.description, .set = request.set};
        answer.requester = request.source;
        answer.result =
            changeToken({request.name, request.description, request.set, request.source}, request.owner != noId);
        if (answer.result == UC_OK)
            tellAll(answer);
        else
            board.send(request.source, answer);
    }

    template <class Answer, class Request>
    void setUserData(const Request &request)
    {
        userData[request.key] = request.value;
        tellAll(Answer{.source = request.source, .key = request.key, .value = request.value});
    }

    /// Brings a newcomer up to date.
    template <class TokenList, class DataList>
    void tellState(std::uint32_t user) const
    {
        TokenList tokenList{.source = id};
        for (const auto &[name, token] : tokens)
            tokenList.tokens.push_back(token.info);
        DataList dataList{.source = id};
        for (const auto &[key, value] : userData)
            dataList.entries.push_back({key, value});
        if (!tokens.empty())
            board.send(user, tokenList);
        if (!userData.empty())
            board.send(user, dataList);
    }

    /// His channels go with him, and the tokens that he holds for himself.
    template <class ResourceAnswer, class TokenAnswer>
    void removeUser(std::uint32_t user)
    {
        users.erase(user);
        board.stopListening(user);
        std::vector<ResourceUpdate> removals;
        for (const ResourceItem &resource : resources)
            if (resource.type == RESOURCE_CHANNEL && resource.owner == user)
                removals.push_back({UT_REMOVE, resource});
        updateResources<ResourceAnswer>(user, removals);
        for (const auto &[name, token] : decltype(tokens)(tokens))
            if (token.isPersonal && token.info.owner == user)
                setToken<TokenAnswer>(TokenRequestUnit<0>{user, id, user, name, token.info.description, false});
    }

    Switchboard &board;
    std::set<std::uint32_t> users;

private:
    struct Token {
        CTokenInfo info;
        bool isPersonal; // else it stays when its holder leaves, and anybody may remove it
    };

    std::optional<ResourceUpdate> apply(ResourceUpdate update);
    std::uint32_t changeToken(const CTokenInfo &wanted, bool isPersonal);

    std::map<std::string, Token> tokens;
    std::map<std::string, std::string> userData;
};

}
