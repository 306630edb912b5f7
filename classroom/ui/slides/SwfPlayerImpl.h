/*
 * Holds the state of a slide player that shows one page at a time and moves through its numbered
 * steps. What belongs to the page sits in Page; the host's sink, the rectangle, the background and
 * the timer flag stay outside it. GotoAnimation() sets page.currentStep and page.tick, OnTimer()
 * turns the two into a position, and DrawTransition() puts that position onto the clips of
 * page.movieRoot. Until that pointer is set, width and height are 0 and nothing moves.
 */
#pragma once

#include "classroom/base/LogWrapper.h"
#include "classroom/ui/slides/SlideAnimation.h"
#include "classroom/ui/slides/SwfPlayerBase.h"
#include "classroom/ui/slides/swf/MovieRoot.h"

// Takes pageId from the place of use, so it fits only where that name is in scope. The line goes
// in without brackets, so it may be a chain of << operands.
#define SLIDE_LOG(level, line) UC_LOG(level, "        (" << pageId << ")SlidePlayer " << line)

/// The one slide player. SwfPlayerImpl.cpp opens and draws its pages, SwfPlayerSteps.cpp moves through their steps.
class SwfPlayerImpl final : public SwfPlayerBase
{
public:
    SwfPlayerImpl();

    void SetSink(SwfPlayerSink *host) override { sink = host; }
    int InitRender() override;
    void FreeRender() override;

    int OpenFile(const char *swf, int swfLength, const char *xml, int xmlLength, std::uint32_t id) override;
    int OpenFile(const std::string &swfPath, const std::string &xmlPath, std::uint32_t id) override;
    void CloseFile() override;
    int ReOpenFile() override;
    bool IsLoad() const override { return page.isLoad; }
    // True while a loaded page has yet to be read and a picture of the page before is there to
    // show meanwhile; without that picture it is false, however long the reading takes.
    bool isBehind() const override { return page.isLoad && !page.read && !page.before.picture.isNull(); }

    void Render(QPainter &painter) override;
    void SetRect(float x, float y, float width, float height) override;
    void SetBackgroundColor(int red, int green, int blue) override;

    // Step 0 is the page transition and counts too: with a last step of 3 there are 4 steps.
    int GetStepCount() const override { return page.animation.lastStep() + 1; }
    void GotoAnimation(int step, bool play) override;
    int NextAnimation() override;
    int PrevAnimation() override;
    void OnTimer() override;
    void DrawTransition(float position) override;

    int GetVersion() const override { return page.version; }
    int GetWidth() const override { return page.movieRoot ? page.movieRoot->info().width() : 0; }
    int GetHeight() const override { return page.movieRoot ? page.movieRoot->info().height() : 0; }

    void SetGlobalOption(int value) override { letterbox = value; }
    int GetGlobalOption() const override { return letterbox; }
    void SetLoadOption(int value) override { postLoad = value; }
    int GetLoadOption() const override { return postLoad; }
    void SetTextureLimit(int limit) override { textureLimit = limit; }

private:
    static constexpr int tickCount = 16;

    struct Seen {
        QImage picture;
        QRect place;
    };

    /// All that ends when a page is closed.
    struct Page {
        std::string bytes;                    // until they are read
        std::unique_ptr<QObject> reading;     // which comes to nobody when the page has gone
        std::shared_ptr<swf::MovieRoot> read; // for the next Render() to show
        Seen before;                          // the page before, which stays until then
        SlideAnimation animation;
        std::shared_ptr<swf::MovieRoot> movieRoot;
        int version = 0;
        bool imagePage = false;
        bool isLoad = false;
        bool parsePending = false;
        bool reopenPending = false;
        bool unfit = false; // its bytes make no movie

        int currentStep = 0;
        int tick = 0; // beyond tickCount: the step is jumped to
        bool pageTransitionActive = false;
        // Share of the running step that is done; DrawTransition() sets it to 0 when the page
        // rests on a step.
        float progress = 0;
    };

    [[nodiscard]] bool isRenderReady() const;
    [[nodiscard]] bool beginOpening(std::uint32_t id);
    [[nodiscard]] bool takeBytes(std::string bytes);
    void takeAnimation(std::string_view xml, int reasonIfEmpty);
    void logAnimation() const;

    void createPendingMovie();
    void readMovie();
    void drawMovie(QPainter &painter);
    void drawCover(QPainter &painter) const;

    [[nodiscard]] bool isAnimated(int step) const;
    void showClips(int stepsDone, int stepsBegun);
    void showEffect(const SlideAnimation::Step &step);
    void AutoTrigger(bool play);
    void CallSetTimer();
    void CallKillTimer();
    void CallNeedDraw();

    // Static, so one call changes them for all players at once, while textureLimit is each
    // player's own.
    static inline int letterbox = 0, postLoad = 0;

    SwfPlayerSink *sink = nullptr;
    bool renderReady = true;
    bool timerRunning = false;
    QRect rect{0, 0, 400, 300};
    QRgb background = qRgb(0, 0, 0);
    int textureLimit = 0;
    std::uint32_t pageId = 0;
    Page page;
};
