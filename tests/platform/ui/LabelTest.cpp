/*
 * Checks labels and the text measuring beneath them by drawing to images and looking at pixels,
 * and by comparing sizes with each other, so that few numbers depend on the installed font.
 * Expected widths rest on Chinese characters, emoji and pictures being squares of the font size.
 * The last test clicks on a shown label to see which taps belong to a link and which go on to the
 * screen around it.
 */
#include "platform/ui/controls/Label.h"

#include "platform/ui/Touch.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QImage>
#include <QTest>

namespace {

QImage drawn(Label &label)
{
    QImage image(label.size(), QImage::Format_RGB32);
    // A new image holds undefined pixels; inkWidth() needs white wherever the label draws nothing.
    image.fill(Qt::white);
    label.render(&image);
    return image;
}

// The columns up to the last that holds something else than white.
int inkWidth(const QImage &image)
{
    // Starts at -1, so that an image without ink has the width 0.
    int last = -1;
    for (int x = 0; x < image.width(); ++x)
        for (int y = 0; y < image.height(); ++y)
            if (image.pixel(x, y) != qRgb(255, 255, 255))
                last = x;
    return last + 1;
}

TEST(LabelTest, ALongTextEndsWithinItsFrame)
{
    for (int lines : {1, 2, 0}) {
        Label label(QString("很长的文字").repeated(30), {.lines = lines}, nullptr);
        label.resize(120, 46);
        const QImage image = drawn(label);
        // 150 characters are far more than fit, so the ink must come close to the right edge, with
        // a limit on the lines or without.
        EXPECT_GT(inkWidth(image), 100) << lines;
        EXPECT_LE(inkWidth(image), 120) << lines;
    }
}

TEST(LabelTest, TagsAreShownAndNotObeyed)
{
    Label label("<b>bold</b>", {}, nullptr);
    // If the tags were obeyed, both labels would show the same bold word at the same width.
    EXPECT_GT(label.sizeHint().width(), Label("bold", {.bold = true}, nullptr).sizeHint().width());
}

TEST(LabelTest, RunsLookDifferent)
{
    Label label("", {.size = 16, .colour = Qt::black}, nullptr);
    label.resize(200, 30);
    label.setRuns({{.text = "12.50"}, {.text = "元", .colour = Qt::red, .size = 10}});
    EXPECT_EQ(label.text(), "12.50元");
    const QImage image = drawn(label);
    int red = 0;
    // Counts pixels that are clearly red; black ink and the white ground both fail one of the two
    // conditions.
    for (int x = 0; x < image.width(); ++x)
        for (int y = 0; y < image.height(); ++y)
            red += qRed(image.pixel(x, y)) > 200 && qGreen(image.pixel(x, y)) < 80;
    EXPECT_GT(red, 10);
    // The same characters set as plain text must drop the red and the smaller size of the runs.
    label.setText("12.50元");
    EXPECT_NE(image, drawn(label));
}

TEST(LabelTest, MeasuresWrappedText)
{
    const QFont font = theme::font(13);
    const QSizeF line = textSizeWithFont("一二三四五六七八九十", font);
    // Half the width of ten characters, plus one for rounding, holds five of them, which makes two
    // lines.
    EXPECT_EQ(textSizeWithFont("一二三四五六七八九十", font, line.width() / 2 + 1).height(), 2 * line.height());
    EXPECT_EQ(Label("one\ntwo\nthree", {.lines = 2}, nullptr).heightForWidth(100),
              Label("one\ntwo", {.lines = 0}, nullptr).heightForWidth(100));
}

TEST(LabelTest, PicturesStandInTheLineAndWrapWithIt)
{
    theme::apply();
    const TextRun face{.text = "[:)]", .size = 20, .picture = "nav_back"};
    const QList<TextRun> faces(5, face);
    // Five pictures of 20 make 100: the size of the run counts, not the width of the text it
    // stands for.
    EXPECT_NEAR(textSize(faces, {}).width(), 100, 0.5);
    // A width of 45 holds two pictures of 20, so five take three lines.
    EXPECT_EQ(textSize(faces, {}, 45).height(), 3 * textSize({face}, {}).height());

    Label label("", {}, nullptr);
    label.resize(200, 30);
    label.setRuns({{.text = "好"}, face});
    EXPECT_EQ(label.text(), "好[:)]");
    // More than the character alone, so the picture has been drawn, and at most its 20 further.
    EXPECT_GT(inkWidth(drawn(label)), theme::body + 4);
    EXPECT_LE(inkWidth(drawn(label)), theme::body + 20);
}

TEST(LabelTest, AnEmojiIsOneSquareInColourAndASignStaysALetter)
{
    theme::apply();
    // Ink in the label's blue brings no surplus of red, so a pixel with much more red than blue
    // comes from a coloured glyph. Only the middle row of the picture is searched.
    const auto isColoured = [](const QString &text) {
        Label label(text, {.size = 20, .colour = Qt::blue}, nullptr);
        label.resize(60, 30);
        const QImage picture = label.grab().toImage();
        for (int x = 0; x < picture.width(); ++x)
            if (const QColor colour = picture.pixelColor(x, 15); colour.red() > colour.blue() + 40)
                return true;
        return false;
    };
    for (const char *emoji : {"😃", "👍🏽", "🇨🇳", "❤️", "🧑‍🚒"}) {
        // One character and two emoji of 20 each make 60, also where an emoji consists of several
        // code points.
        EXPECT_NEAR(textSize({{.text = QString("好%1%1").arg(emoji)}}, {.size = 20}).width(), 60, 0.5) << emoji;
        EXPECT_TRUE(isColoured(emoji)) << emoji;
    }
    EXPECT_FALSE(isColoured("★△"));
}

TEST(LabelTest, OnlyATapOnALinkIsItsOwn)
{
    auto *screen = new ViewController;
    const auto window = showScreen(screen);
    QStringList taps;
    onTap(screen, [&] { taps << "around"; });
    auto *label = new Label({}, {.size = 20, .alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 0}, screen);
    label->setRuns({{.text = "请看"}, {.text = "这个链接", .link = "link"}, {.size = 20, .picture = "nav_back"}});
    label->setGeometry(0, 0, 85, 100);
    label->show();
    QObject::connect(label, &Label::linkActivated, [&](const QString &link) { taps << link; });
    // With 85 points, four characters of 20 fill the first line: two plain, then 这个 from 40 to 80.
    // 链接 and the picture wrap to the second. So 38 and 42 lie on either side of the link's start,
    // 38 in the second line is on 接, 50 on the picture, 80 behind it, and y 90 below the text.
    for (const QPoint at : {QPoint(38, 10), {42, 10}, {38, 40}, {50, 40}, {80, 40}, {10, 90}})
        QTest::mouseClick(window->windowHandle(), Qt::LeftButton, {}, at);
    EXPECT_EQ(taps.join(' ').toStdString(), "around link link around around around");
}

}
