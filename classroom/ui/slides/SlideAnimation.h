#pragma once

#include <string>
#include <string_view>
#include <vector>

/// What comes with a slide beside its movie: how the page comes into view, and one effect for each of its steps.
/// Step 0 is the page before any effect; step k is the page after effect k, counted from 1.
struct SlideAnimation {
    struct Step {
        std::string MovieClip, Trigger, Type, Direction, Speed;
        bool IsExit = false;
        bool visibleWhenLoad = true;
    };

    /// Whatever can be recognised in the XML; at worst no steps and no transition.
    [[nodiscard]] static SlideAnimation read(std::string_view xml);

    [[nodiscard]] int lastStep() const { return int(steps.size()); }
    [[nodiscard]] const Step &step(int number) const { return steps[number - 1]; }

    /// Whether there is such a step, and it follows the one before without waiting for the teacher.
    [[nodiscard]] bool isChained(int step) const;

    /// Where the chain that follows a step ends, and where the one that it belongs to began; -1 outside the page.
    [[nodiscard]] int nextMap(int step) const;
    [[nodiscard]] int prevMap(int step) const;

    std::string pageTransitionType;
    int pageTransitionKind = 0;
    std::vector<Step> steps;
};
