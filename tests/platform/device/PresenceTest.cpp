#include "platform/device/Presence.h"
#include "platform/base/Configuration.h"
#include "platform/device/Viewfinder.h"
#include "tests/platform/device/Desktop.h"
#include "tests/support/Screen.h"

#include <QDBusVariant>
#include <QTest>

namespace {

Presence &presence() { return Presence::instance(); }

// Presence is asked by the first camera of the program, which keeps to the bus that it finds then.
struct BusFirst : testing::Environment {
    void SetUp() override { Desktop::bus(); }
};
const auto *const busFirst = testing::AddGlobalTestEnvironment(new BusFirst);

// A service that says whether the screen is locked, or the machine asleep.
class Witness : public QDBusVirtualObject
{
public:
    struct Words {
        QString service, path, question, signal;
        std::function<QVariantList(bool isAway)> news;
    };

    Witness(const Words &words, bool isAway) : words(words), isAway(isAway)
    {
        EXPECT_TRUE(Desktop::bus().registerVirtualObject(words.path, this)
                    && Desktop::bus().registerService(words.service));
    }

    ~Witness() override
    {
        Desktop::bus().unregisterObject(words.path);
        Desktop::bus().unregisterService(words.service);
    }

    void say(bool isAwayNow)
    {
        isAway = isAwayNow;
        const qsizetype dot = words.signal.lastIndexOf('.');
        QDBusMessage signal = QDBusMessage::createSignal(words.path, words.signal.left(dot), words.signal.mid(dot + 1));
        signal.setArguments(words.news(isAwayNow));
        Desktop::bus().send(signal);
    }

    QString introspect(const QString &) const override { return {}; }

    bool handleMessage(const QDBusMessage &call, const QDBusConnection &bus) override
    {
        QStringList asked{call.interface() + '.' + call.member()};
        for (const QVariant &argument : call.arguments())
            asked << argument.toString();
        const QVariant answer = isAway.load();
        return asked.join(' ') == words.question
            && bus.send(call.createReply(asked.size() == 1 ? answer : QVariant::fromValue(QDBusVariant(answer))));
    }

private:
    const Words words;
    std::atomic<bool> isAway;
};

QVariantList plainly(bool isAway) { return {isAway}; }

const Witness::Words session{
    "org.freedesktop.login1", "/org/freedesktop/login1/session/self",
    "org.freedesktop.DBus.Properties.Get org.freedesktop.login1.Session LockedHint",
    "org.freedesktop.DBus.Properties.PropertiesChanged", [](bool isAway) {
        return QVariantList{"org.freedesktop.login1.Session", QVariantMap{{"LockedHint", isAway}}, QStringList()};
    }};

const Witness::Words kde{"org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                         "org.freedesktop.ScreenSaver.GetActive", "org.freedesktop.ScreenSaver.ActiveChanged", plainly};

bool becomesSeen(bool isSeen)
{
    return waitFor([&] { return presence().isSeen() == isSeen; });
}

}

TEST(Presence, BelievesWhoTellsOfALockOrOfSleepUntilHeGoes)
{
    const Witness::Words gnome{"org.gnome.Shell.ScreenShield", "/org/gnome/ScreenSaver",
                               "org.gnome.ScreenSaver.GetActive", "org.gnome.ScreenSaver.ActiveChanged", plainly};
    const Witness::Words sleep{"org.freedesktop.login1", "/org/freedesktop/login1",
                               "org.freedesktop.DBus.Properties.Get org.freedesktop.login1.Manager PreparingForSleep",
                               "org.freedesktop.login1.Manager.PrepareForSleep", plainly};
    for (const Witness::Words &words : {kde, gnome, session, sleep}) {
        SCOPED_TRACE(words.question.toStdString());
        auto witness = std::make_unique<Witness>(words, true); // since before anybody asked
        EXPECT_TRUE(becomesSeen(false));
        for (const bool isAway : {false, true}) {
            witness->say(isAway);
            EXPECT_TRUE(becomesSeen(!isAway));
        }
        witness.reset();
        EXPECT_TRUE(becomesSeen(true));
    }

    const Witness oldHint(session, true);
    EXPECT_TRUE(becomesSeen(false));
    const Witness saver(kde, false);
    EXPECT_TRUE(becomesSeen(true));
}

TEST(Viewfinder, IsOffWhileTheWindowCannotBeSeen)
{
    configuration::set("camera", "picture");
    QWidget window;
    presence().watch(window);
    window.show();
    std::atomic<int> pictures = 0;
    const device::Viewfinder finder(
        {}, [&](const QImage &) { ++pictures; }, [](const QString &) {});
    ASSERT_TRUE(waitFor([&] { return pictures > 0; }));
    window.showMinimized();
    const int seen = pictures;
    QTest::qWait(200);
    EXPECT_EQ(pictures, seen);
    window.showNormal();
    EXPECT_TRUE(waitFor([&] { return pictures > seen; }));
}
