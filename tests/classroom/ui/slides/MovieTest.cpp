#include "classroom/ui/slides/swf/MovieRoot.h"
#include "tests/classroom/ui/slides/MovieBytes.h"

#include <gmock/gmock.h>

#include <QDir>

using namespace movie;
using namespace std::string_literals;

namespace {

constexpr QRgb white = 0xffffffff, red = 0xffff0000, blue = 0xff0000ff;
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
    const std::string square = shape(1, {solid(red)}, {box(0, 0, 1000, 1000)});
    const std::string filled = shape(2, {bitmapFill(1, 20)}, {box(0, 0, 1000, 1000)}) + place(2, 1);
    const std::string letter = text(2, 1, red, 500, 2) + place(2, 1);
    const std::pair<const char *, std::string> cases[] = {
        {"the first kind of placing", square + tag(Tag::PlaceObject, u16(1) + u16(1) + matrix())},
        {"the third kind", square + tag(Tag::PlaceObject3, u16(0x06) + u16(1) + u16(1) + matrix())},
        {"moved and removed",
         square + place(1, 1, {900, 900}) + tag(Tag::PlaceObject2, u8(0x05) + u16(1) + matrix())
             + place(1, 2, {1000, 1000}) + tag(Tag::RemoveObject2, u16(2))},
        {"only the first frame", square + place(1, 1) + tag(Tag::ShowFrame, "") + place(1, 2, {1000, 1000})},
        {"a colour table", lossless(1, 3, {1, 1}, rgb(blue) + rgb(red) + "\1\0\0\0"s, 2) + filled},
        {"15 bits", lossless(1, 4, {1, 1}, "\x7c\0\0\0"s) + filled},
        {"24 bits", lossless(1, 5, {1, 1}, u8(0) + rgb(red)) + filled},
        {"the first font", font(1, 1, {box(0, 0, 1024, 2048)}) + letter},
        {"the second font", font(1, 2, {box(0, 0, 1024, 2048)}) + letter},
    };
    for (const auto &[name, tags] : cases) {
        const auto [picture, failure] = show(file(page, tags, true));
        ASSERT_EQ(failure, "") << name;
        EXPECT_THAT(
            (std::array{picture.pixel(1, 1), picture.pixel(48, 48), picture.pixel(52, 48), picture.pixel(75, 75)}),
            testing::ElementsAre(red, red, white, white))
            << name;
    }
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
    const QPolygon zigzag(QList<QPoint>{{0, 0}, {2000, 2000}, {0, 1}, {2000, 1999}});
    const std::pair<std::string, const char *> cases[] = {
        {sprite(1, place(2, 1)) + sprite(2, place(1, 1)) + place(1, 1), "contains itself"},
        {doubling + place(29, 1), "too many parts"},
        {shape(1, {solid(red)}, QList<QPolygon>(30000, zigzag)), "too many edges"},
        {shape(1, {solid(red)}, QList<QPolygon>(20000, zigzag)) + place(1, 1), "too long to paint"},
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
