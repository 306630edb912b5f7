#include "tests/classroom/conference/ConferenceTest.h"

#include "classroom/conference/cache/ArmCacheMgr.h"

namespace {

class CacheTest : public RouterTest
{
protected:
    using Piece = std::array<std::uint32_t, 3>; // block, position, length

    int upload(std::uint32_t block, std::size_t length)
    {
        return cache->SendCacheData(user, {1, block}, CDataPackage(std::string(length, 'x')));
    }
    std::vector<Piece> pieces()
    {
        std::vector<Piece> all;
        for (const auto &unit : wire->take<CUcSvrSessSendCacheData>())
            all.push_back({unit.blockId, unit.position, std::uint32_t(unit.data.GetPackageLength())});
        return all;
    }
    int receive(std::uint32_t block, std::uint32_t length, std::uint32_t position, const std::string &data)
    {
        return cache->HandleCacheDataReveive({0, 0, 1, block, position, length, 0, 2, CDataPackage(data)});
    }
    std::vector<std::pair<std::uint32_t, int>> requests()
    {
        std::vector<std::pair<std::uint32_t, int>> all;
        for (const auto &unit : wire->take<CUcSvrRequestCacheDataRqst>())
            all.emplace_back(unit.blockId, unit.priority);
        return all;
    }

    const CacheUser user{0x1018, 3};
    const CSmartPointer<CArmCacheMgr> cache = new CArmCacheMgr(conference, 1'000'000);
};

TEST_F(CacheTest, UploadsABlockAtATimeInPiecesFromTheEnginesFirstMoment)
{
    for (const auto &[block, length] : {std::pair(0, 90'000), {1, 24'576}, {2, 24'575}})
        EXPECT_EQ(upload(block, length), UC_OK);
    EXPECT_THAT(pieces(), ElementsAre(Piece{0, 0, 16384}, Piece{0, 16384, 16384}, Piece{0, 32768, 16384}));
    pass(1s);
    EXPECT_THAT(pieces(), ElementsAre(Piece{0, 49152, 16384}, Piece{0, 65536, 24464}));
    pass(20s);
    EXPECT_EQ(wire->take<CUcSvrCacheDataQueryRqst>().size(), 1u);

    cache->SetFirstCacheData({1, 2});
    EXPECT_EQ(cache->HandleCacheDataSendConfirm({1, 1}), UC_ERROR_NOT_AVAILABLE);
    for (const std::uint32_t block : {0, 2})
        cache->HandleCacheDataSendConfirm({1, block});
    EXPECT_THAT(pieces(), ElementsAre(Piece{2, 0, 24575}, Piece{1, 0, 16384}, Piece{1, 16384, 8192}));
}

TEST_F(CacheTest, PausesAfterAFailedSendUnlessABlockIsWanted)
{
    for (const std::uint32_t block : {0, 1}) {
        wire->writable = false;
        upload(block, 10);
        wire->writable = true;
        pass(29s);
        EXPECT_THAT(pieces(), IsEmpty());
        if (block == 0)
            pass(2s);
        else
            cache->SetFirstCacheData({1, block});
        EXPECT_THAT(pieces(), ElementsAre(Piece{block, 0, 10}));
        cache->HandleCacheDataSendConfirm({1, block});
    }
}

TEST_F(CacheTest, GoesOnAsSoonAsTheLinkHasRoom)
{
    wire->writable = false;
    upload(0, 10);
    wire->writable = true;
    conference->OnSend();
    pass(200ms);
    EXPECT_THAT(pieces(), ElementsAre(Piece{0, 0, 10}));
}

TEST_F(CacheTest, ABlockThatIsNotConfirmedInFiveMinutesGoesAgainBeforeTheNext)
{
    upload(0, 10);
    pieces();
    clock.advance(299s);
    upload(1, 10);
    EXPECT_THAT(pieces(), IsEmpty());
    clock.advance(2s);
    upload(2, 10);
    EXPECT_THAT(pieces(), ElementsAre(Piece{0, 0, 10}));
}

TEST_F(CacheTest, UploadsABlockThatWasAskedForBefore)
{
    cache->RequestCacheData(user, {1, 0}, 0, true);
    upload(0, 10);
    EXPECT_THAT(pieces(), ElementsAre(Piece{0, 0, 10}));
}

TEST_F(CacheTest, BeginsAgainUnderTheNewUserAndOnANewServerWithEverything)
{
    upload(0, 10);
    cache->HandleCacheDataSendConfirm({1, 0});
    upload(1, 90'000);
    for (const bool failover : {false, true}) {
        pieces();
        cache->OnSessionRegistered({0x2018, 3}, failover);
        const auto first = wire->take<CUcSvrSessSendCacheData>().at(0);
        EXPECT_EQ(std::tuple(first.source, first.blockId, first.position), std::tuple(0x2018u, failover ? 0u : 1u, 0u));
    }
    cache->CancelCacheData(1);
    pass(1s);
    EXPECT_THAT(pieces(), IsEmpty());
}

TEST_F(CacheTest, TakesOnlyWhatContinuesABlock)
{
    EXPECT_EQ(receive(0, 6, 0, "abcdef"), UC_ERROR_NOT_FOUND);
    cache->RequestCacheData(user, {1, 0}, 0, true);
    EXPECT_NE(cache->HandleCacheDataReveive({.fileHandle = 1, .result = 1}), UC_OK);
    for (const auto &[position, data] : {std::pair(0, "ab"), {2, "cd"}, {2, "cd"}, {5, "f"}, {0, "ab"}, {4, "efg"}})
        EXPECT_NE(receive(0, 6, position, data), UC_OK) << position << data;
    EXPECT_EQ(receive(0, 6, 3, "def"), UC_OK);
    EXPECT_EQ(receive(0, 6, 0, "other!"), UC_ERROR_ALREADY_EXISTS);
    EXPECT_EQ(cache->GetCache({1, 0})->FlattenPackage(), "abcdef");
    requests();
    EXPECT_EQ(cache->RequestCacheData(user, {1, 0}, 0, true), UC_OK);
    EXPECT_THAT(requests(), IsEmpty());
}

TEST_F(CacheTest, AsksForTheNextPageWhenTheLastHasComeAndForTheOneOnShowAtOnce)
{
    using testing::Pair;
    for (const auto &[block, priority] : {std::pair(0, 2), {1, 2}, {7, 0}})
        EXPECT_EQ(cache->RequestCacheData(user, {1, std::uint32_t(block)}, priority, true), UC_ERROR_INSUFFICIENT);
    EXPECT_THAT(requests(), ElementsAre(Pair(7, 0)));
    for (const std::uint32_t position : {0, 1, 2}) {
        pass(4s);
        EXPECT_THAT(requests(), IsEmpty()) << position;
        receive(7, 3, position, "x");
    }
    pass(4s); // for others on the line
    EXPECT_THAT(requests(), IsEmpty());
    pass(1500ms);
    EXPECT_THAT(requests(), ElementsAre(Pair(0, 2)));
    pass(4s);
    EXPECT_THAT(requests(), IsEmpty());
    pass(2s); // its owner may not have stored it yet
    EXPECT_THAT(requests(), ElementsAre(Pair(1, 2)));
}

TEST_F(CacheTest, AsksForTheNeighboursOfAnUrgentBlockByAndBy)
{
    using testing::Pair;
    for (const auto &[block, priority] : {std::pair(30, 5), {15, 5}, {12, 5}, {10, 1}})
        EXPECT_EQ(cache->RequestCacheData(user, {1, std::uint32_t(block)}, priority, true), UC_ERROR_INSUFFICIENT);
    EXPECT_THAT(requests(), ElementsAre(Pair(10, 1)));
    pass(10'900ms);
    EXPECT_THAT(requests(), ElementsAre(Pair(12, 0)));
    pass(60s);
    EXPECT_THAT(requests(), ElementsAre(Pair(15, 5)));

    cache->CancelRequestCacheData(2);
    cache->CancelRequestCacheData(1);
    EXPECT_EQ(wire->take<CUcSvrCancelRequestCacheDataRqst>().size(), 1u);
}

TEST_F(CacheTest, WhenFullGivesUpWhatCanBeFetchedAgain)
{
    cache->RequestCacheData(user, {1, 0}, 0, true);
    receive(0, 400'000, 0, std::string(400'000, 'x'));
    EXPECT_THAT((std::vector{upload(1, 400'000), upload(2, 400'000), upload(3, 400'000)}),
                ElementsAre(UC_OK, UC_OK, UC_ERROR_TOO_LONG));
    EXPECT_FALSE(cache->GetCache({1, 0}));
    EXPECT_TRUE(cache->GetCache({1, 1}));
}

} // namespace
