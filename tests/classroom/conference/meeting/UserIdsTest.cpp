/*
 * Feeds batches of roster updates to one UserIds and checks the news it reports, where 0 is a
 * coming and 1 a going, along with its lookups between room ids and global ids. The map lives in
 * the fixture, so within a test each batch builds on those before it, and their order matters.
 */
#include "classroom/conference/meeting/UserIds.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

class UserIdsTest : public testing::Test
{
protected:
    static RosterUpdate entry(std::uint8_t action, std::uint32_t id, std::uint64_t globalId = 0)
    {
        return {action, {.confUserId = id, .m_dwUserID = globalId}};
    }
    std::vector<std::pair<int, std::uint64_t>> merge(const std::vector<RosterUpdate> &updates)
    {
        std::vector<std::pair<int, std::uint64_t>> news;
        for (const auto &[action, user] : users.Merge(updates))
            news.emplace_back(action, user.m_dwUserID);
        return news;
    }

    UserIds users;
};

TEST_F(UserIdsTest, OneWhoConnectsAnewNeitherComesNorGoes)
{
    EXPECT_THAT(merge({entry(UT_ADD, 0x401000, 7), entry(UT_ADD, 0xf00, 8)}), ElementsAre(Pair(0, 7), Pair(0, 8)));
    // The new id comes before the removal of the old one, so by then 7 lives under 0x402015 and
    // the removal of 0x401015 is no going.
    EXPECT_THAT(merge({entry(UT_ADD, 0x402015, 7), entry(UT_REMOVE, 0x401015, 7), entry(3, 0x402015, 7)}), IsEmpty());
    EXPECT_EQ(users.ToRoom(7), 0x402015u);
    EXPECT_EQ(users.ToGlobal(0x401018), 7u); // a late word from a session of the old connection
    EXPECT_EQ(users.ToGlobal(0xf15), 0u);
    EXPECT_THAT(merge({entry(UT_MODIFY, 0x402015, 7), entry(UT_REMOVE, 0x402015, 7)}),
                ElementsAre(Pair(2, 7), Pair(1, 7)));
    EXPECT_EQ(users.ToRoom(7), 0u);
    EXPECT_EQ(merge({entry(UT_ADD, 0x403015, 0)}).size(), 1u);
    EXPECT_NE(users.ToGlobal(0x403015), 0u); // that would be the server
    EXPECT_THAT(merge({entry(UT_REMOVE, 0x403015, 0)}), ElementsAre(Pair(1, users.ToGlobal(0x403015))));
}

TEST_F(UserIdsTest, AServerTakesItsUsersWithItAlsoThoseOfTheSameList)
{
    // The last entry takes the ids from 0x400000 up to 0x7fffff, here users 1 and 2. User 3 has
    // moved to 0x800015 earlier in the same list and so stays.
    EXPECT_THAT(merge({entry(UT_ADD, 0x401015, 1), entry(UT_ADD, 0x7fff15, 2), entry(UT_ADD, 0x402015, 3),
                       entry(UT_ADD, 0x800015, 3), entry(5, 0x400000)}),
                ElementsAre(Pair(0, 1), Pair(0, 2), Pair(0, 3), Pair(1, 1), Pair(1, 2)));
    EXPECT_EQ(users.ToRoom(3), 0x800015u);
}

} // namespace
