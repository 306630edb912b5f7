// A full page of Chinese text on a gradient at 1280 x 720: turning to it against QPainter filling the same letters,
// and the slowest frame of the effects and transitions that have the most parts.

#include "bench/compare.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/ui/slides/SwfPlayerBase.h"
#include "tests/classroom/ui/slides/MovieBytes.h"

#include <QGuiApplication>
#include <QPainter>

using namespace movie;

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    constexpr int lines = 12, letters = 30, height = 800;

    QFont face("Noto Sans CJK SC");
    face.setPixelSize(1024);
    QPainterPath letter;
    letter.addText(0, 900, face, "题");
    QList<QPolygon> figures;
    // Curves are flattened at a tenth of the size and the points then enlarged again. This gives
    // far fewer corners than flattening at 1,024 pixels, in keeping with letters that are drawn
    // only 40 pixels high.
    for (const QPolygonF &figure : letter.toSubpathPolygons(QTransform::fromScale(0.1, 0.1)))
        figures << QTransform::fromScale(10, 10).map(figure).toPolygon();
    std::string paragraph;
    // The page has 20 units to a pixel: 25,600 by 14,400 units fill 1280 x 720. Lines thus start
    // at 30 pixels and lie 55 apart, and a height of 800 is 40 pixels, the same measures as in the
    // QPainter version below.
    for (int line = 0; line < lines; ++line)
        paragraph += place(3, line + 1, {600, 600 + line * 1100});
    const std::string gradient =
        u8(0x10) + matrix({12800, 0}) + u8(2) + u8(0) + rgb(0xffffff) + u8(255) + rgb(0xc0d8ff);
    // The whole paragraph sits in one sprite that is placed under the name "text", because the
    // effects below find what they move by that name.
    const std::string page = file({25600, 14400},
                                  shape(1, {gradient}, {box(0, 0, 25600, 14400)}) + place(1, 1) + font(2, 2, figures)
                                      + text(3, 2, 0, height, letters) + sprite(4, paragraph) + place(4, 2, {}, "text"),
                                  true);

    QImage screen(1280, 720, QImage::Format_RGB32);
    QPainter painter(&screen);
    SwfPlayerBase *player = CreateSwfPlayer();
    player->SetRect(0, 0, 1280, 720);
    const auto turn = [&](const std::string &xml) {
        player->OpenFile(page.data(), int(page.size()), xml.data(), int(xml.size()), 0);
        // A width of 0 means that the page is not there yet. The last step is a Render in either
        // case, so the page has been drawn when this returns.
        for (player->Render(painter); player->GetWidth() == 0; player->Render(painter))
            QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents); // until it has been read
    };
    for (int i = 0; i < 20; ++i) // until each thread has the memory that pages need
        turn("");
    compare(
        "a page turned and drawn", [&] { turn(""); },
        [&] {
            // The player draws with the same painter, so the transform and the hint must not
            // outlast this run.
            painter.save();
            painter.fillRect(screen.rect(), QLinearGradient(0, 0, 1280, 0));
            painter.setRenderHint(QPainter::Antialiasing);
            for (int i = 0; i < lines * letters; ++i) {
                // Letter 31, for example, is in column 1 of row 1 and goes to 70, 85.
                painter.setTransform(QTransform::fromTranslate(30 + i % letters * 40, 30 + i / letters * 55)
                                         .scale(40 / 1024., 40 / 1024.));
                painter.fillPath(letter, Qt::black);
            }
            painter.restore();
        });

    const auto slowestFrame = [&](const std::string &name, const std::string &xml, int step) {
        // One slot for each tick. A tick that took 9, 4, 5, 4 and 6 ms in the five rounds counts
        // as 4, and the slowest tick is then reported. The huge start value gives way to the first
        // measurement.
        std::array<double, 17> passed, worked;
        passed.fill(1e9);
        worked.fill(1e9);
        for (int round = 0; round < 5; ++round) { // the least of each tick, which others have disturbed least
            // Opened anew in each round, outside the measured time, so that tick n is the same
            // moment of the effect every time.
            turn(xml);
            player->GotoAnimation(step, true);
            for (std::size_t tick = 0; tick < passed.size(); ++tick) {
                // This clock adds up all threads of the process, so the processor time can exceed
                // the time passed when several of them draw.
                const std::clock_t start = std::clock();
                const double spent = seconds([&] {
                    player->OnTimer();
                    player->Render(painter);
                });
                passed[tick] = std::min(passed[tick], spent);
                worked[tick] = std::min(worked[tick], double(std::clock() - start) / CLOCKS_PER_SEC);
            }
        }
        std::printf("%-40s %8.2f ms at most, %.2f ms of processor time\n", name.c_str(),
                    std::ranges::max(passed) * 1000, std::ranges::max(worked) * 1000);
    };
    for (const std::string type : {"Fly", "Fade", "Dissolve", "Wedge", "Strips", "RandomBars", "Checkerboard"})
        slowestFrame("effect " + type,
                     "<slide><animations><Effect><MovieClip>text</MovieClip><Direction>Up</Direction><Type>" + type
                         + "</Type></Effect></animations></slide>",
                     1);
    for (const std::string type : {"Dissolve", "RandomBarsVertical", "Wheel1Spoke"})
        slowestFrame("transition " + type, "<slide type='" + type + "'/>", 0);
    // Nothing moves here, which gives the level to hold the other rows against.
    slowestFrame("a still page", "", 0);
    ReleaseSwfPlayer(player);
}
