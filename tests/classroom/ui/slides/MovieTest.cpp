#include "classroom/ui/slides/swf/MovieRoot.h"
#include "tests/classroom/ui/slides/variants.h"

#include <gmock/gmock.h>

#include <QDir>

using namespace movie;

namespace {

constexpr QRgb white = 0xffffffff, red = 0xffff0000;
constexpr QSize page{2000, 2000};

struct Shown {
    QImage picture;
    std::string failure;
};

Shown show(const std::string &bytes, QSize size = {100, 100})
{
    auto movie = swf::MovieDefinition::read(bytes);
    if (const auto *why = std::get_if<std::string>(&movie))
        return {{}, *why};
    swf::MovieRoot root(std::move(std::get<0>(movie)));
    const QImage picture = root.display(size);
    return {picture, root.failure()};
}

double shareThatDiffers(const QImage &one, const QImage &other, const QRect &part)
{
    int count = 0;
    for (int y = part.top(); y <= part.bottom(); ++y) {
        for (int x = part.left(); x <= part.right(); ++x) {
            const QRgb a = one.pixel(x, y), b = other.pixel(x, y);
            count += std::max({abs(qRed(a) - qRed(b)), abs(qGreen(a) - qGreen(b)), abs(qBlue(a) - qBlue(b))}) > 32;
        }
    }
    return double(count) / (part.width() * part.height());
}

}

TEST(Movie, LooksAsAnIndependentPlayerDrawsIt)
{
    const QDir samples(qEnvironmentVariable("TOVANI_SAMPLE_SLIDES"));
    if (!qEnvironmentVariableIsSet("TOVANI_SAMPLE_SLIDES"))
        GTEST_SKIP() << "TOVANI_SAMPLE_SLIDES names no folder of movies with their pictures";
    const QDir pictures(qEnvironmentVariable("TOVANI_PICTURES", "build/pictures"));
    pictures.mkpath(".");
    const QFileInfoList movies = samples.entryInfoList({"*.swf"});
    ASSERT_FALSE(movies.isEmpty());
    for (const QFileInfo &sample : movies) {
        SCOPED_TRACE(sample.baseName().toStdString());
        QFile file(sample.filePath());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        const QImage expected(samples.filePath(sample.baseName() + ".png"));
        const auto [picture, failure] = show(file.readAll().toStdString(), expected.size());
        ASSERT_EQ(failure, "");
        picture.save(pictures.filePath("slide-" + sample.baseName() + ".png"));

        // Some draw only a few pixels in the corner; an empty page must not pass for them.
        QImage empty(expected.size(), QImage::Format_RGB32);
        empty.fill(expected.pixel(expected.rect().bottomRight()));
        const QRect part =
            shareThatDiffers(empty, expected, expected.rect()) < 0.001 ? QRect(0, 0, 10, 10) : expected.rect();
        EXPECT_LT(shareThatDiffers(picture, expected, part),
                  std::min(0.012, shareThatDiffers(empty, expected, part) / 4));
    }
}

TEST(Movie, EveryKindOfContentReachesItsPlace)
{
    QImage expected(100, 100, QImage::Format_RGB32);
    expected.fill(white);
    QPainter(&expected).fillRect(0, 0, 50, 50, red);
    for (const auto &[name, tags] : redSquares()) {
        const auto [picture, failure] = show(file(page, tags, true));
        ASSERT_EQ(failure, "") << name;
        EXPECT_EQ(shareThatDiffers(picture, expected, expected.rect()), 0) << name;
    }
}

TEST(Movie, AGradientBlendsNumbersOrLight)
{
    for (const auto &[flags, middle] : {std::pair{0x02, 128}, {0x12, 188}}) {
        const std::string fill =
            u8(0x10) + matrix({1010, 0}, 0.06) + u8(flags) + u8(0) + u32(0xff000000) + u8(255) + u32(white);
        const Shown shown = show(
            file(page, laterShape(1, Tag::DefineShape4, fill, "", outlines({box(0, 0, 2000, 2000)})) + place(1, 1)));
        EXPECT_NEAR(qGreen(shown.picture.pixel(50, 50)), middle, 3);
    }
}

TEST(Movie, AShadowFallsBesideItsClipAndGoesWithIt)
{
    const auto fixed = [](double number) { return u32(std::size_t(number * 65536)); };
    const std::string shadow =
        u8(1) + u8(0) + u32(0xff000000) + fixed(4) + fixed(4) + fixed(0.7854) + fixed(14.142) + u16(256) + u8(0x23);
    auto movie = swf::MovieDefinition::read(file(
        page,
        shape(1, {solid(red)}, {box(0, 0, 800, 800)})
            + tag(Tag::PlaceObject3, u16(0x0126) + u16(1) + u16(1) + matrix({400, 400}) + "clip" + u8(0) + shadow)));
    swf::MovieRoot root(std::move(std::get<0>(movie)));
    QImage picture = root.display({100, 100});
    EXPECT_EQ(picture.pixel(25, 25), red);
    EXPECT_LT(qGreen(picture.pixel(65, 65)), 16);
    EXPECT_NEAR(qGreen(picture.pixel(70, 50)), 128, 40);
    EXPECT_EQ(picture.pixel(65, 20), white);

    root.setVisible("clip", false);
    picture = root.display({100, 100});
    EXPECT_EQ(picture.pixel(65, 65), white);
    EXPECT_EQ(picture.pixel(71, 50), white);
}

// As converters write them: each line under a mask as large as the page, and many pieces of one large bitmap.
TEST(Movie, ABusySlideIsNotTakenForAHostileOne)
{
    std::string tags = shape(1, {solid(white)}, {box(0, 0, 2000, 2000)})
        + lossless(2, 3, {2000, 1500}, rgb(red) + std::string(2000 * 1500, 0), 1)
        + shape(3, {bitmapFill(2, 0.05)}, {box(0, 0, 100, 20)});
    for (int line = 0; line < 100; ++line)
        tags += place(1, 2 * line + 1, {}, {}, 2 * line + 2) + place(3, 2 * line + 2, {0, 20 * line});
    const auto [picture, failure] = show(file(page, tags), {1280, 720});
    ASSERT_EQ(failure, "");
    EXPECT_EQ(picture.pixel(30, 716), red);
}

TEST(Movie, ManyLongSlantedEdgesAreSmoothed)
{
    QList<QPolygon> bars;
    for (int x = 0; x < 24000; x += 20)
        bars << QPolygon(QList<QPoint>{{x, 0}, {x + 10, 0}, {x + 1610, 14400}, {x + 1600, 14400}});
    const auto [picture, failure] = show(file({25600, 14400}, shape(1, {solid(red)}, bars) + place(1, 1)), {1280, 720});
    for (int y = 5; y < 720; y += 7)
        ASSERT_NEAR(qGreen(picture.pixel(600, y)), 128, 8) << y;
}

TEST(Movie, NeighboursMeetWithoutASeam)
{
    const QPolygon upper(QList<QPoint>{{0, 0}, {2000, 0}, {2000, 1310}}),
        lower(QList<QPoint>{{0, 0}, {2000, 1310}, {0, 1310}});
    const QImage picture = show(file(page,
                                     shape(1, {solid(red), solid(red)}, {upper, lower}) + place(1, 1)
                                         + shape(2, {solid(red)}, {box(0, 0, 1010, 700)}) + place(2, 2, {0, 1300})
                                         + place(2, 3, {1010, 1300})))
                               .picture;
    QImage plain = picture;
    plain.fill(red);
    EXPECT_EQ(shareThatDiffers(picture, plain, {1, 1, 98, 98}), 0);
}

TEST(Movie, AHostileOneTellsWhyItStaysEmpty)
{
    const std::string square = shape(1, {solid(red)}, {box(0, 0, 2000, 2000)});
    std::string doubling = square, crowd = square, masks = square;
    for (int id = 2; id < 30; ++id)
        doubling += sprite(id, place(id - 1, 1) + place(id - 1, 2));
    for (int depth = 1; depth < 20000; ++depth) {
        crowd += place(1, depth);
        masks += place(1, depth, {}, {}, 60000);
    }
    std::string pictures, layers = u16(1) + rectangle({}) + u8(0) + u8(0) + u8(0);
    for (int count = 0; count < 200000; ++count) {
        pictures += count < 20000 ? lossless(1, 5, {0, 0}, "") : "";
        layers += Bits().put(6, 0b010000).bytes + u8(0) + u8(0) + u8(0);
    }
    const QPolygon zigzag(QList<QPoint>{{0, 0}, {2000, 2000}, {0, 1}, {2000, 1999}});
    const std::pair<std::string, const char *> cases[] = {
        {sprite(1, place(2, 1)) + sprite(2, place(1, 1)) + place(1, 1), "contains itself"},
        {doubling + place(29, 1), "too many parts"},
        {shape(1, {solid(red)}, QList<QPolygon>(30000, zigzag)), "too many edges"},
        {shape(1, {solid(red)}, QList<QPolygon>(15000, zigzag)) + place(1, 1), "too long to paint"},
        {tag(Tag::DefineShape2, layers + u8(0)), "too many edges"},
        {pictures, "too many parts"},
        {crowd, "too long to paint"},
        {masks, "too deep"},
        {lossless(1, 5, {30000, 30000}, ""), "too large"},
        {square.substr(0, 3), "cut off"},
        {tag(Tag(200), std::string(65 << 20, 0)), "too large"},
    };
    for (const auto &[tags, why] : cases) {
        const auto [picture, failure] = show(file(page, tags), {640, 480});
        EXPECT_THAT(failure, testing::HasSubstr(why));
        EXPECT_TRUE(picture.isNull() || picture.pixel(320, 240) == white) << why;
    }
}
