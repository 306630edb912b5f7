#include "platform/ui/pictures/VideoView.h"

#include <gtest/gtest.h>

#include <thread>

TEST(VideoView, PaintsTheNewestFrameInEachMode)
{
    QImage frame(4, 1, QImage::Format_RGB32);
    for (int x = 0; const QColor colour : {Qt::red, Qt::green, Qt::blue, Qt::white})
        frame.setPixelColor(x++, 0, colour);
    VideoView view;
    view.resize(320, 320);
    std::jthread([&] {
        view.showFrame(frame.mirrored(true, false));
        view.showFrame(frame.scaled(640, 320));
    }).join();

    struct Case {
        VideoView::Mode mode;
        bool mirrored;
        QColor corner, left;
    };
    using enum VideoView::Mode;
    for (const auto &[mode, mirrored, corner, left] : {Case{stretch, false, Qt::red, Qt::red},
                                                       {fit, false, Qt::black, Qt::red},
                                                       {fit, true, Qt::black, Qt::white},
                                                       {fill, false, Qt::green, Qt::green}}) {
        view.setMode(mode);
        view.setMirrored(mirrored);
        const QImage shown = view.grab().toImage();
        EXPECT_EQ(shown.pixelColor(5, 5), corner) << int(mode);
        EXPECT_EQ(shown.pixelColor(5, 160), left) << int(mode);
    }
}
