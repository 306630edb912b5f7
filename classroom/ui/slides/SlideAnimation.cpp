/*
 * Reads a slide's XML into its page transition and its list of steps, and tells which steps run on
 * from one another. read() finds the slide element, collects the clips hidden at load and then
 * turns the effects into steps. isChained() judges a step by its trigger, and nextMap() and
 * prevMap() walk along the steps with its help.
 */
#include "classroom/ui/slides/SlideAnimation.h"

#include "classroom/base/Xml.h"
#include "classroom/ui/slides/SlideEffects.h"

#include <set>

namespace {

constexpr std::size_t longestName = 255, longestWord = 63;
constexpr std::size_t mostSteps = 1000;

// Null text counts as empty, and the length is in bytes.
std::string cut(const char *text, std::size_t longest) { return std::string(text ? text : "").substr(0, longest); }

SlideAnimation::Step readStep(const TiXmlElement &effect)
{
    const auto field = [&](const char *name, std::size_t longest = longestWord) {
        const TiXmlElement *element = effect.FirstChildElement(name);
        return cut(element ? element->GetText() : nullptr, longest);
    };
    return {field("MovieClip", longestName), field("Trigger"), field("Type"), field("Direction"), field("Speed"),
            field("IsExit") == "true"};
}

void forEach(TiXmlHandle list, const char *name, const auto &take)
{
    for (const auto *element = list.FirstChildElement(name).ToElement(); element;
         element = element->NextSiblingElement(name))
        take(*element);
}

TiXmlHandle slideOf(TiXmlElement *root)
{
    // The handle passes a missing level on as null, so one test of the result in read() covers the
    // whole path.
    if (root && root->ValueStr() == "conf")
        return TiXmlHandle(root).FirstChildElement("module").FirstChildElement("docpage").FirstChildElement("slide");
    return root && root->ValueStr() == "slide" ? root : nullptr;
}

}

SlideAnimation SlideAnimation::read(std::string_view xml)
{
    TiXmlDocument document;
    parseXml(document, xml);
    const TiXmlHandle slide = slideOf(document.RootElement());
    if (!slide.ToElement())
        return {};

    SlideAnimation animation;
    animation.pageTransitionType = cut(slide.ToElement()->Attribute("type"), longestName);
    animation.pageTransitionKind = slides::pageTransitionKind(animation.pageTransitionType);
    // Must be filled before the effects are read, as each step looks its clip up here. Both sides
    // are cut to the same length, so long names still match.
    std::set<std::string> invisible;
    forEach(slide.FirstChildElement("InvisibleWhenLoad"), "MovieClip",
            [&](const TiXmlElement &clip) { invisible.insert(cut(clip.GetText(), longestName)); });
    forEach(slide.FirstChildElement("animations"), "Effect", [&](const TiXmlElement &effect) {
        Step step = readStep(effect);
        step.visibleWhenLoad = !invisible.contains(step.MovieClip);
        if (animation.steps.size() < mostSteps)
            animation.steps.push_back(std::move(step));
    });
    return animation;
}

bool SlideAnimation::isChained(int number) const
{
    // The range is tested first because step() indexes without a check; step 0 has no effect and
    // is never chained.
    return number >= 1 && number <= lastStep()
        && (step(number).Trigger == "WithPrevious" || step(number).Trigger == "AfterPrevious");
}

int SlideAnimation::nextMap(int step) const
{
    if (step < 0 || step > lastStep())
        return -1;
    // With triggers click, WithPrevious, AfterPrevious, click for steps 1 to 4, step 1 leads to 3.
    // The walk ends at the last step, since the number after it is not chained.
    while (isChained(step + 1))
        ++step;
    return step;
}

int SlideAnimation::prevMap(int step) const
{
    if (step < 0 || step > lastStep())
        return -1;
    // The loop below looks at the step after, which the last one lacks, so a chained last step is
    // taken back by one here.
    if (step == lastStep() && isChained(step))
        --step;
    // With click, WithPrevious, WithPrevious for steps 1 to 3, step 3 first becomes 2, then 1 as
    // step 3 is chained, then 0 as step 2 is. The result is the page before the chain's first
    // effect.
    while (step > 0 && isChained(step + 1))
        --step;
    return step;
}
