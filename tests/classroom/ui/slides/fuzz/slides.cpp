#include "classroom/ui/slides/SlideAnimation.h"
#include "classroom/ui/slides/swf/MovieRoot.h"
#include "tests/classroom/ui/slides/MovieBytes.h"
#include "tests/support/Fuzz.h"

#include <QDir>
#include <QLoggingCategory>

using namespace movie;

static void readMovie(std::string_view input)
{
    (void)swf::MovieDefinition::textureCount(input);
    if (auto movie = swf::MovieDefinition::read(input); movie.index() == 0)
        (void)swf::MovieRoot(std::move(std::get<0>(movie))).display({24, 16});
}

// Ours, and the small ones that others wrote where they are at hand, unpacked so that changes reach their records.
static std::vector<std::string> movies()
{
    const std::string square =
        shape(3, {bitmapFill(1, 20), solid(0xff0000)}, {box(0, 0, 900, 900), box(900, 0, 900, 900)});
    std::vector<std::string> seeds{file({2000, 2000},
                                        lossless(1, 3, {2, 1}, "rgbrgb\1\1\1\1", 2) + square
                                            + sprite(4, place(3, 1, {}, "a", 2) + place(3, 2)) + place(4, 1)),
                                   file({2000, 2000},
                                        font(1, 1, {box(0, 0, 900, 900)}) + font(2, 2, {box(0, 0, 900, 900)})
                                            + text(3, 2, 0, 400, 3) + place(3, 1))};
    for (const QFileInfo &sample :
         QDir(qEnvironmentVariable("TOVANI_SAMPLE_SLIDES", "none")).entryInfoList({"*.swf"})) {
        QFile file(sample.filePath());
        if (sample.size() > 4096 || !file.open(QIODevice::ReadOnly))
            continue;
        const std::string bytes = file.readAll().toStdString();
        seeds.push_back(bytes[0] == 'C' ? "F" + bytes.substr(1, 7) + swf::inflate(bytes.substr(8), 1 << 20) : bytes);
    }
    return seeds;
}

static void readAnimation(std::string_view input)
{
    const SlideAnimation animation = SlideAnimation::read(input);
    for (int step = 0; step <= animation.lastStep(); ++step) {
        if (animation.prevMap(step) > step || animation.nextMap(step) < step)
            std::abort();
    }
}

static const bool quiet = (QLoggingCategory::setFilterRules("qt.gui.*=false"), true); // of every damaged JPEG
static const FuzzTarget movieTarget("movie", readMovie, movies());
static const FuzzTarget animationTarget(
    "animation", readAnimation,
    {"<?xml version='1.0'?><slide "
     "type='BoxIn'><animations><Effect><MovieClip>中&#x41;</MovieClip><Trigger>WithPrevious</Trigger>"
     "</Effect></animations><InvisibleWhenLoad><MovieClip><![CDATA[a]]></MovieClip></InvisibleWhenLoad></slide>"});
