/*
 * Feeds damaged movies and animation XML to their readers, where a crash or an abort is the
 * finding. Each target pairs a function with seeds that are built while static objects are
 * initialised, before main. Movies that can be read are also drawn, with and without an effect,
 * while animations are checked for the order of their steps.
 */
#include "classroom/ui/slides/SlideAnimation.h"
#include "classroom/ui/slides/swf/MovieRoot.h"
#include "tests/classroom/ui/slides/variants.h"
#include "tests/support/Fuzz.h"

#include <QDir>
#include <QLoggingCategory>

using namespace movie;

static void readMovie(std::string_view input)
{
    (void)swf::MovieDefinition::textureCount(input);
    auto movie = swf::MovieDefinition::read(input);
    if (movie.index() != 0)
        return;
    // The seeds name a clip "clip", so the effect set below finds something to act on. The small
    // display size keeps a run cheap.
    swf::MovieRoot root(std::move(std::get<0>(movie)));
    (void)root.display({24, 16});
    root.setEffect("clip", swf::Effect{{100, 100}, 0.5, {QRectF(0, 0, 900, 900)}});
    (void)root.display({24, 16});
}

// Ours, and the small ones that others wrote where they are at hand, unpacked so that changes reach their records.
static std::vector<std::string> movies()
{
    std::vector<std::string> seeds;
    for (const Variant &variant : redSquares())
        seeds.push_back(
            file({2000, 2000}, variant.tags + sprite(7, place(1, 1) + place(2, 2)) + place(7, 5, {}, "clip")));
    seeds.push_back(file({2000, 2000}, redSquares().front().tags, true));
    // Without the variable the directory "none" is searched, which normally does not exist and so
    // yields no samples.
    for (const QFileInfo &sample :
         QDir(qEnvironmentVariable("TOVANI_SAMPLE_SLIDES", "none")).entryInfoList({"*.swf"})) {
        QFile file(sample.filePath());
        if (sample.size() > 4096 || !file.open(QIODevice::ReadOnly))
            continue;
        const std::string bytes = file.readAll().toStdString();
        // A leading C marks a packed body: the signature becomes F, the next seven bytes stay, and
        // the rest is inflated with a limit of 1 MiB. An empty file gives a null character here
        // and is taken as it is.
        seeds.push_back(bytes[0] == 'C' ? "F" + bytes.substr(1, 7) + swf::inflate(bytes.substr(8), 1 << 20) : bytes);
    }
    return seeds;
}

static void readAnimation(std::string_view input)
{
    const SlideAnimation animation = SlideAnimation::read(input);
    // Going back must never lead forward nor the other way round, and no step within the range may
    // give -1 for the next.
    for (int step = 0; step <= animation.lastStep(); ++step)
        if (animation.prevMap(step) > step || animation.nextMap(step) < step)
            std::abort();
}

// Stands before the targets because statics of one file are initialised in the order they are
// written.
static const bool quiet = (QLoggingCategory::setFilterRules("qt.gui.*=false"), true); // of every damaged JPEG
static const FuzzTarget movieTarget("movie", readMovie, movies());
static const FuzzTarget animationTarget(
    "animation", readAnimation,
    {"<?xml version='1.0'?><slide "
     "type='BoxIn'><animations><Effect><MovieClip>中&#x41;</MovieClip><Trigger>WithPrevious</Trigger>"
     "</Effect></animations><InvisibleWhenLoad><MovieClip><![CDATA[a]]></MovieClip></InvisibleWhenLoad></slide>"});
