#include "messaging/calls/pictures/CallRecorder.h"
#include "messaging/calls/sockets/KeptSockets.h"
#include "messaging/calls/transport/VideoWrapper.h"
#include "messaging/calls/voice/VoeClient.h"
#include "tests/media/specimen.h"
#include "tests/messaging/calls/paths/Listener.h"
#include "tests/messaging/calls/paths/Room.h"

#include <random>

using namespace std::chrono_literals;

namespace {

// The network between two parties on the test's own thread: it loses and delays datagrams, by ticks of 10 ms.
class Weather
{
public:
    Weather()
    {
        for (const int side : {0, 1})
            sides[side].onHeard = [this, side](const QByteArray &bytes) {
                if (random() % 100 >= lossPercent)
                    underWay.insert({now + random() % (jitterTicks + 1), {1 - side, bytes}});
            };
    }

    MediaRoute route(int side) const { return {{}, {QHostAddress::LocalHost, sides[side].port()}}; }

    void tick()
    {
        settle();
        while (!underWay.empty() && underWay.begin()->first <= now) {
            const auto [side, bytes] = underWay.extract(underWay.begin()).mapped();
            sides[side].send(bytes, sides[side].lastSender);
        }
        ++now;
        settle();
    }

    unsigned lossPercent = 5, jitterTicks = 6;
    Listener sides[2];

private:
    static void settle()
    {
        for (int hop = 0; hop < 3; ++hop)
            QCoreApplication::processEvents();
    }

    std::mt19937 random{7};
    std::size_t now = 0;
    std::multimap<std::size_t, std::pair<int, QByteArray>> underWay;
};

void talk(Weather &weather, Room &one, Room &other, int milliseconds)
{
    KeptSockets none;
    const auto first = VoeClient::Register(weather.route(0), none, one, {});
    const auto second = VoeClient::Register(weather.route(1), none, other, {});
    ASSERT_TRUE(first && second);
    first->FullDuplexSpeech();
    second->FullDuplexSpeech();
    for (int time = 0; time < milliseconds; time += 10) {
        one.tick();
        other.tick();
        weather.tick();
    }
}

TEST(BadWeather, SpeechStaysWholeThroughLossAndJitter)
{
    Weather weather;
    Room mouth(440), ear(0);
    talk(weather, mouth, ear, 6000);
    const auto strengths = ear.strengths(mouth.hertz, 200);
    const double usual = std::accumulate(strengths.begin(), strengths.end(), 0.0) / 200;
    EXPECT_GT(usual, mouth.loudness);
    // Of 200 pieces, ten are lost on the way.
    EXPECT_LE(std::ranges::count_if(strengths, [&](double it) { return it < usual / 4; }), 3);
}

TEST(BadWeather, NobodyHearsTheirOwnEcho)
{
    Weather weather;
    weather.lossPercent = weather.jitterTicks = 0;
    Room mouth(0), hall(0);
    mouth.speech = specimen::speech(4000, 140, CallSound::rate);
    hall.echo = 0.3;
    talk(weather, mouth, hall, 4000);
    const auto lastSecond = [](const Room &room) { return specimen::decibels(std::span(room.played).last(48000)); };
    EXPECT_GT(lastSecond(hall), 65);
    EXPECT_LT(lastSecond(mouth), lastSecond(hall) - 25);
}

// A film whose pictures tell their number by the brightness of two squares.
class BadWeatherFilm : public testing::Test
{
protected:
    // Or a slow machine would use up the patience of a receiver whose packets the weather still holds back.
    static void SetUpTestSuite() { Clock::setRunning(false); }
    static void TearDownTestSuite() { Clock::setRunning(true); }

    std::unique_ptr<VideoWrapper> start(int side)
    {
        const auto render = [this](const QImage &picture) {
            const auto digit = [&](int x) { return qRound(qGray(picture.pixel(x, 48)) * 219 / 255.0 / 20); };
            seen.change([&](QList<int> &numbers) { numbers << digit(48) * 10 + digit(144); });
        };
        KeptSockets none;
        return VideoWrapper::StartVideo({weather.route(side), {288, 352}, 150, render, recorder, isAdaptive}, none);
    }

    // A fifteenth of a second passes for each, once the encoder has done.
    void film(int pictures)
    {
        // Not one before that is sent again.
        const auto endsPicture = [this](const QByteArray &it) {
            return it.startsWith("\x80\xe0") && (it[12] & 0x0f) != 7 && (it[12] & 0x0f) != 8
                && !ended.contains(it.mid(2, 2));
        };
        for (const int end = next + pictures; next < end; ++next) {
            media::Picture picture = specimen::film(288, 352, next);
            for (int y = 0; y < 96; ++y)
                for (int x = 0; x < 192; ++x)
                    picture.y()[y * picture.lumaStride() + x] = 16 + 20 * (x < 96 ? next / 10 : next % 10);
            std::fill_n(picture.u(), 48 * picture.chromaStride(), 128);
            std::fill_n(picture.v(), 48 * picture.chromaStride(), 128);
            weather.sides[0].heard.clear();
            camera->DeliverYUV(std::move(picture));
            const QList<QByteArray> &heard = weather.sides[0].heard;
            while (std::ranges::none_of(heard, endsPicture))
                QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
            ended.insert(std::ranges::find_if(heard, endsPicture)->mid(2, 2));
            pass(7);
        }
    }

    void pass(int ticks)
    {
        for (; ticks > 0; --ticks) {
            Clock::advance(10ms);
            weather.tick();
        }
    }

    Weather weather;
    CallRecorder recorder;
    std::atomic<bool> isAdaptive = false;
    Shared<QList<int>> seen;
    int next = 0;
    QSet<QByteArray> ended; // the numbers of the packets that ended a picture
    const std::unique_ptr<VideoWrapper> camera = start(0), view = start(1);
};

TEST_F(BadWeatherFilm, WhatIsLostIsAskedForAndEveryPictureIsShown)
{
    // The stream begins with the first packet that comes.
    weather.lossPercent = weather.jitterTicks = 0;
    film(1);
    weather.lossPercent = 5;
    weather.jitterTicks = 6;
    film(22);
    pass(50);
    ASSERT_TRUE(waitFor([&] { return seen().size() >= 20; })) << testing::PrintToString(seen());
    for (int number = 0; number < 20; ++number)
        EXPECT_EQ(seen()[number], number);
}

TEST_F(BadWeatherFilm, ThePictureIsBackWithinTwoSecondsOfABreak)
{
    film(10);
    weather.lossPercent = 100;
    film(22);
    weather.lossPercent = 5;
    film(30);
    EXPECT_TRUE(waitFor([&] { return !seen().isEmpty() && seen().last() >= 32; }));
}

}
