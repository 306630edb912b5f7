#include "platform/base/Background.h"
#include "platform/base/UserDefaults.h"
#include "tests/messaging/chat/Chatting.h"

namespace {

using Options = CPPushNotificationOptions;
using testing::ElementsAre;

QJsonObject json(const QByteArray &text) { return QJsonDocument::fromJson(text).object(); }

TEST(PushOptions, WriteOnlyWhatIsKnown)
{
    const std::pair<Options, const char *> cases[] = {
        {{.nickname = "雨"}, R"({"nickname":"雨"})"},
        {{.displayStyle = Options::DisplayStyle::SimpleBanner, .noDisturbStatus = Options::NoDisturb::Off},
         R"({"notification_display_style":0,"notification_no_disturbing":false})"},
        {{.noDisturbStatus = Options::NoDisturb::AllDay, .noDisturbingStartH = 9, .noDisturbingStartM = 5},
         R"({"notification_no_disturbing":true,"notification_no_disturbing_start":0,"notification_no_disturbing_end":24})"},
        {{.backupPaths = "a,b", .backupDataSize = 7, .backupTimeInterval = 1700000001},
         R"({"backup_type":"ios","backup_paths":"a,b","backup_data_size":7,"backup_time":1700000001})"},
    };
    for (const auto &[options, written] : cases) {
        EXPECT_EQ(options.changes(), json(written)) << written;
        Options read;
        read.apply(json(written));
        for (const QString &key : json(written).keys())
            EXPECT_EQ(read.changes()[key], json(written)[key]) << written;
    }
}

TEST(PushOptions, TakeAPeriodInPlaceOfTheWholeDayAndNoBackupOfAnotherKind)
{
    Options options{.nickname = "雨", .noDisturbStatus = Options::NoDisturb::AllDay};
    options.apply(json(R"({"nickname":"","notification_no_disturbing":true,"notification_no_disturbing_start":22,
                           "backup_type":"other","backup_paths":"a"})"));
    EXPECT_EQ(options.noDisturbStatus, Options::NoDisturb::Period);
    EXPECT_EQ(std::pair(options.startHour(), options.endHour()), std::pair(22ull, 24ull));
    EXPECT_TRUE(options.nickname == "雨" && options.backupPaths.isEmpty());
}

TEST(PushOptions, KnowTheHoursOfQuiet)
{
    using enum Options::NoDisturb;
    const Options night{.noDisturbStatus = Period, .noDisturbingStartH = 22, .noDisturbingEndH = 7};
    const Options noon{
        .noDisturbStatus = Period, .noDisturbingStartH = 12, .noDisturbingEndH = 14, .noDisturbingStartM = 30};
    const std::tuple<Options, QTime, bool> cases[] = {
        {{}, {3, 0}, false},
        {{.noDisturbStatus = Off}, {3, 0}, false},
        {{.noDisturbStatus = AllDay}, {15, 0}, true},
        {night, {21, 59}, false},
        {night, {22, 0}, true},
        {night, {6, 59}, true},
        {night, {7, 0}, false},
        {noon, {12, 29}, false},
        {noon, {12, 30}, true},
        {noon, {14, 0}, false},
    };
    for (const auto &[options, time, isQuiet] : cases)
        EXPECT_EQ(options.isQuietAt(time), isQuiet) << time.toString().toStdString();
}

// A push manager of its own, because a device is registered once in the life of one.
class PushTest : public AtAScriptedServer
{
protected:
    PushTest() { config.apnsCertName = "certificate"; }

    ~PushTest() override
    {
        chat.logoffWithUnbindDeviceToken(false);
        workerPool()->waitForDone();
        settle();
        UserDefaults::standard().remove("kCPDeviceToken");
    }

    QList<QJsonObject> changes() const
    {
        QList<QJsonObject> all;
        for (const service::Request &request : service.requests(record))
            if (request.method == "PUT")
                all << json(request.body);
        return all;
    }

    const Options allDay{.noDisturbStatus = Options::NoDisturb::AllDay},
        off{.noDisturbStatus = Options::NoDisturb::Off};
    const QString record = restPath("users/" + rain);
    CPPushManager push{chat};
};

TEST_F(PushTest, BindsATokenThatComesAfterTheLoginAndUnbindsAtLogoff)
{
    QSignalSpy binds(&push, &CPPushManager::didBindDeviceWithError), told(&chat, &ChatCore::didBindDeviceWithError);
    ASSERT_TRUE(logIn().info);
    ASSERT_TRUE(waitFor([&] { return !binds.isEmpty(); }));
    EXPECT_EQ(codeOf(binds[0][0].value<CPOutcome>()), 1006);
    EXPECT_TRUE(told.isEmpty());
    EXPECT_FALSE(push.unbindDeviceWithError());
    EXPECT_TRUE(changes().isEmpty()) << "nothing is bound";

    push.didRegisterForRemoteNotificationsWithDeviceToken("\x0a\xff");
    ASSERT_TRUE(waitFor([&] { return push.isBindDevice() && !told.isEmpty(); }));
    EXPECT_EQ(json(service.requests(restPath("devices")).value(0).body)["token"], "0aff");
    EXPECT_EQ(UserDefaults::standard().text("kCPDeviceToken"), "0aff");
    EXPECT_EQ(codeOf(push.registerDeviceToken("0aff")), 1009);
    EXPECT_FALSE(push.bindDeviceWithError());
    EXPECT_THAT(changes(), ElementsAre(json(R"({"device_token":"0aff","notifier_name":"certificate"})")));

    service.fail(record, Failure::status(500));
    EXPECT_TRUE(chat.logoffWithError());
    EXPECT_TRUE(chat.isLoggedIn() && push.isBindDevice());
    service.mend();
    EXPECT_FALSE(chat.logoffWithError());
    EXPECT_EQ(changes().last(), json(R"({"device_token":"","notifier_name":""})"));
    EXPECT_FALSE(push.isBindDevice() || push.hasFetchedPushConfigFromServer());
}

TEST_F(PushTest, RegistersAgainAfterAFailureAndTakesADuplicateForDone)
{
    service.failOnce(restPath("devices"), Failure::status(500));
    service.failOnce(restPath("devices"),
                     Failure::answer(service::json({{"error", "duplicate_unique_property_exists"}}, 400)));
    EXPECT_EQ(codeOf(push.registerDeviceToken("ab")), 1040);
    EXPECT_FALSE(push.hasRegisteredDevice());
    EXPECT_EQ(codeOf(push.bindDeviceWithError()), 1002);
    ASSERT_TRUE(logIn().info);
    EXPECT_TRUE(waitFor([&] { return push.isBindDevice(); }));
}

TEST_F(PushTest, BindsAgainAfterGrowingPauses)
{
    EXPECT_FALSE(push.registerDeviceToken("ab"));
    service.fail(record, Failure::status(500));
    ASSERT_TRUE(logIn().info);
    const auto bindsAfter = [&](Clock::Duration time) {
        for (const Clock::Duration step : {0ms, time, 0ms}) {
            Clock::advance(step);
            settle();
            workerPool()->waitForDone();
            settle();
        }
        return changes().size();
    };
    EXPECT_EQ(bindsAfter(6s), 2);
    EXPECT_EQ(bindsAfter(2s), 2);
    EXPECT_EQ(bindsAfter(58s), 3);
    EXPECT_EQ(bindsAfter(50s), 3);
    service.mend();
    EXPECT_EQ(bindsAfter(550s), 4);
    EXPECT_TRUE(push.isBindDevice());
}

TEST_F(PushTest, TakesNoDeviceForBoundThatWasBoundToTheAccountBefore)
{
    EXPECT_FALSE(push.registerDeviceToken("ab"));
    service.fail(record, Failure::status(500));
    ASSERT_TRUE(logIn().info);
    workerPool()->waitForDone();
    const QJsonObject ignoring{{"notification_ignore_g1", true}};
    service.fail(record, Failure::answer(QJsonObject{{"entities", QJsonArray{ignoring}}}));

    // While another program writes, the binding has to wait for the store.
    SqliteDatabase other(store.dbPath());
    ASSERT_TRUE(other.run("BEGIN IMMEDIATE"));
    push.asyncBindDevice();
    ASSERT_TRUE(waitFor([&] { return !push.ignoredGroupIds().isEmpty(); }));
    chat.clearMemoryInfo();
    EXPECT_TRUE(other.run("ROLLBACK"));
    workerPool()->waitForDone();
    EXPECT_FALSE(push.isBindDevice() || push.hasFetchedPushConfigFromServer());
}

TEST_F(PushTest, KeepsTheIgnoredGroupsAsTheServiceNamesThem)
{
    EXPECT_EQ(codeOf(push.updatePushOptions(Options()).error), 1002);
    ASSERT_TRUE(logIn().info);
    EXPECT_EQ(codeOf(push.updatePushOptions({}).error), 1030);
    QSignalSpy ignores(&chat, &ChatCore::didIgnoreGroupPushNotification),
        updates(&chat, &ChatCore::didUpdatePushOptions);
    push.asyncIgnoreGroupPushNotification("g1", true);
    push.asyncUpdatePushOptions(Options{.nickname = "Rain"});
    ASSERT_TRUE(waitFor([&] { return !ignores.isEmpty() && !updates.isEmpty(); }));
    EXPECT_EQ(updates[0][0].value<CPPushOptionsResult>().options.value().nickname, "Rain");
    EXPECT_THAT(push.ignoreGroupPushNotification("g2", false).ids, ElementsAre("g1"));
    EXPECT_THAT(store.profiles.fetchIgnoredGroupIdsForAccount(rain), ElementsAre("g1"));
    EXPECT_FALSE(chat.options.setApnsNickname("雨"));
    EXPECT_EQ(settingsfile::pushNickname(), "雨") << "the next start would bring back another";

    service.failOnce(record, Failure::answer(QJsonObject{{"action", "put"}}));
    EXPECT_TRUE(push.ignoreGroupPushNotification("g1", false).error);
    EXPECT_THAT(push.ignoredGroupIds(), ElementsAre("g1"));

    chat.logoffWithUnbindDeviceToken(false);
    EXPECT_TRUE(push.ignoredGroupIds().isEmpty());
    ASSERT_TRUE(logIn().info);
    EXPECT_THAT(push.ignoredGroupIds(), ElementsAre("g1"));
    EXPECT_EQ(push.pushNotificationOptions().nickname, "雨");
}

TEST_F(PushTest, TakesAChangeForMadeWhoseAnswerWasLost)
{
    ASSERT_TRUE(logIn().info);
    service.failOnce(record, Failure::half());
    EXPECT_EQ(push.updatePushOptions(allDay).options.value_or(Options()).noDisturbStatus, Options::NoDisturb::AllDay);
    service.failOnce(record, Failure::half());
    service.failOnce(record, Failure::answer(QJsonObject())); // tells nothing of it
    EXPECT_THAT(push.ignoreGroupPushNotification("g1", true).ids, ElementsAre("g1"));
    EXPECT_TRUE(push.has(allDay));
}

TEST_F(PushTest, IsCertainOfNothingThatMayHaveChanged)
{
    ASSERT_TRUE(logIn().info);
    ASSERT_TRUE(push.has(off) && !push.has(allDay));
    const auto notYet = Failure::answer(QJsonObject{{"entities", QJsonArray{QJsonObject{{"username", rain}}}}});
    service.failOnce(record, Failure::half());
    service.failOnce(record, notYet);
    EXPECT_TRUE(push.updatePushOptions(allDay).error);
    EXPECT_FALSE(push.has(off));
    push.fetchIgnoreGroupIdsWithError();
    EXPECT_TRUE(push.has(allDay));

    EXPECT_FALSE(chat.options.setApnsNickname("雨"));
    service.failOnce(record, Failure::half());
    service.failOnce(record, notYet);
    EXPECT_TRUE(chat.options.setApnsNickname("Rain"));
    EXPECT_FALSE(chat.options.setApnsNickname("雨"));
    EXPECT_EQ(changes().last()["nickname"], "雨") << "the service may have the other";

    // On a slow line he wants it back before it is there.
    service.failOnce(record, Failure::slow(300));
    QSignalSpy updates(&chat, &ChatCore::didUpdatePushOptions);
    push.asyncUpdatePushOptions(off);
    ASSERT_TRUE(waitFor([&] { return !push.has(allDay); }));
    push.asyncUpdatePushOptions(allDay);
    ASSERT_TRUE(waitFor([&] { return updates.size() == 2; }));
    push.fetchIgnoreGroupIdsWithError();
    EXPECT_TRUE(push.has(allDay));
}

}
