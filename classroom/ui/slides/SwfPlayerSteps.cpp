/*
 * Moves a page through its steps. GotoAnimation() picks the step and the tick to begin with and
 * starts the timer; OnTimer() draws one position per call, advances the tick and, when the step is
 * finished, stops the timer and goes on to a chained step. Positions run from -1, before the page
 * transition, over 0, the page at rest, to the last step, and a fraction means that the next step
 * is under way.
 */
#include "classroom/ui/slides/SlideEffects.h"
#include "classroom/ui/slides/SwfPlayerImpl.h"

#include <cmath>

void SwfPlayerImpl::GotoAnimation(int step, bool play)
{
    SLIDE_LOG(Info, "GotoAnimation (" << step << ", " << play << ") ");
    if (step < 0 || step > page.animation.lastStep()) {
        SLIDE_LOG(Warn, "GotoAnimation [Error] Out Of Range");
        return;
    }
    page.currentStep = page.animation.nextMap(step);
    CallKillTimer();
    // 17 leaves -1 ticks in OnTimer(): its first call draws the finished step, stops the timer and
    // lets a chained step follow without playing.
    page.tick = play && isAnimated(step) ? 0 : tickCount + 1;
    CallSetTimer();
}

bool SwfPlayerImpl::isAnimated(int step) const
{
    const SlideAnimation &animation = page.animation;
    if (step == 0)
        return animation.pageTransitionKind != 0;
    // A step that is chained to a neighbour on either side, or that hides its clip, is jumped to.
    return !animation.isChained(step) && !animation.isChained(step + 1) && !animation.step(step).IsExit;
}

int SwfPlayerImpl::NextAnimation()
{
    const int step = page.animation.nextMap(page.currentStep + 1);
    SLIDE_LOG(Info, "NextAnimation -- (cur_step = " << page.currentStep << ", next_step = " << step << ")");
    if (step >= 0)
        GotoAnimation(step, true);
    return step;
}

int SwfPlayerImpl::PrevAnimation()
{
    const int step = page.animation.prevMap(page.currentStep - 1);
    SLIDE_LOG(Info, "PrevAnimation -- (cur_step = " << page.currentStep << ", prev_step = " << step << ")");
    if (step >= 0)
        GotoAnimation(step, false);
    return step;
}

void SwfPlayerImpl::OnTimer()
{
    if (!page.isLoad || page.unfit) // no movie is to come
        CallKillTimer();
    // While the movie is still awaited the timer runs on but the tick stands, so the step plays
    // from its beginning.
    if (!timerRunning || !page.movieRoot)
        return;
    const int ticksLeft = tickCount - page.tick;
    // Step 3 at tick 4 has 12 ticks left and is drawn at 3 - 12/16 = 2.25; at tick 16 or 17 it is
    // drawn at 3.
    DrawTransition(float(page.currentStep - std::max(ticksLeft, 0) / double(tickCount)));
    if (ticksLeft <= 0) {
        // Stopped before AutoTrigger(), which may start the timer for the next step; the other way
        // round, that start would be undone.
        CallKillTimer();
        AutoTrigger(ticksLeft == 0);
    }
    CallNeedDraw();
    if (ticksLeft > 0)
        ++page.tick;
}

void SwfPlayerImpl::AutoTrigger(bool play)
{
    if (!page.animation.isChained(page.currentStep + 1))
        return;
    SLIDE_LOG(Info, "AutoTrigger");
    GotoAnimation(page.currentStep + 1, play);
}

void SwfPlayerImpl::DrawTransition(float position)
{
    if (!isRenderReady() || !page.movieRoot)
        return;
    const double within = std::fmin(std::fmax(position, -1), page.animation.lastStep());
    // Rounds down, below zero too: -0.75 gives int(0.25) - 1 = -1, and 2.25 gives 2 with a
    // progress of 0.25.
    const int stepsDone = int(within + 1) - 1;
    const bool between = (within - stepsDone) * 100000 >= 1;
    page.progress = between ? float(within - stepsDone) : 0;
    page.pageTransitionActive = between && within < 0;
    // Must come before showEffect(), as it clears the effect of each clip that the steps name.
    showClips(stepsDone, stepsDone + between);
    if (between && within >= 0)
        showEffect(page.animation.step(stepsDone + 1));
}

// A clip may come, leave and come again: the last of its effects decides.
void SwfPlayerImpl::showClips(int stepsDone, int stepsBegun)
{
    std::map<std::string_view, bool> shown;
    for (const SlideAnimation::Step &step : page.animation.steps)
        shown[step.MovieClip] = step.visibleWhenLoad;
    // An entrance counts once it has begun, so that its effect can be seen; an exit counts only
    // when it is done.
    for (int number = 1; number <= stepsBegun; ++number)
        if (const SlideAnimation::Step &step = page.animation.step(number); !step.IsExit || number <= stepsDone)
            shown[step.MovieClip] = !step.IsExit;
    swf::MovieRoot &root = *page.movieRoot;
    for (const auto &[clip, visible] : shown) {
        root.setVisible(clip, visible);
        root.setEffect(clip, {});
    }
}

void SwfPlayerImpl::showEffect(const SlideAnimation::Step &step)
{
    swf::MovieRoot &root = *page.movieRoot;
    swf::Effect effect;
    const int kind = slides::clipEffectKind(step.Type, step.Direction);
    if (step.Type == "Fly")
        effect.offset = slides::flyOffset(step.Direction, {GetWidth(), GetHeight()}, page.progress);
    else if (kind == slides::fadeIn)
        effect.opacity = page.progress;
    else if (const auto bounds = root.bounds(step.MovieClip))
        effect.strips = slides::clipMask(kind, *bounds, page.progress);
    root.setEffect(step.MovieClip, std::move(effect));
}

void SwfPlayerImpl::CallSetTimer()
{
    if (std::exchange(timerRunning, true))
        return;
    SLIDE_LOG(Func, "CallSetTimer");
    if (sink)
        sink->OnSetTimer(this);
}

void SwfPlayerImpl::CallKillTimer()
{
    if (!std::exchange(timerRunning, false))
        return;
    SLIDE_LOG(Func, "CallKillTimer");
    if (sink)
        sink->OnKillTimer(this);
}

void SwfPlayerImpl::CallNeedDraw()
{
    SLIDE_LOG(Func, "CallNeedDraw step = " << page.tick);
    if (sink)
        sink->NeedDraw(this);
}
