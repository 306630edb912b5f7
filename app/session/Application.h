#pragma once

#include <memory>

class ViewController;

/// What the areas may ask of the running client as a whole. The shell's AppDelegate answers.
class Application
{
public:
    static Application &instance();

    /// Whether the student has the window in front. What comes while another one is there counts as unseen.
    virtual bool isActive() const = 0;

    /// What follows the guide pages.
    virtual void showTabs() = 0;

    /// Starts over with new tabs.
    virtual void showNewTabs() = 0;

    /// Goes to the home tab, and opens the screen there if one is given.
    virtual void showHome(ViewController *screen = nullptr) = 0;

    /// The same for a page that came by itself; answers whether it is seen. It must not cover or interrupt anything:
    /// the student only looks round the tabs, or at the last such page. One that is wanted may interrupt.
    [[nodiscard]] virtual bool offerAtHome(std::unique_ptr<ViewController> page, bool isWanted) = 0;

    /// Lets the window turn to landscape, for a full-screen player, and back.
    virtual void setAllowRotation(bool allow) = 0;
    virtual bool allowRotation() const = 0;

    /// Whether this start came from a push.
    bool isPushView = false;

protected:
    Application();
    ~Application();
};
