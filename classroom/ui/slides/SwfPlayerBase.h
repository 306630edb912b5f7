#pragma once

#include <cstdint>
#include <string>

class QPainter;
class SwfPlayerBase;

/// What a slide player asks of its host.
class SwfPlayerSink
{
public:
    virtual void OnBeginDraw(SwfPlayerBase *player) = 0;
    virtual void OnEndDraw(SwfPlayerBase *player) = 0;
    /// From now on it needs OnTimer(), and no longer.
    virtual void OnSetTimer(SwfPlayerBase *player) = 0;
    virtual void OnKillTimer(SwfPlayerBase *player) = 0;
    /// Render() is to be called soon.
    virtual void NeedDraw(SwfPlayerBase *player) = 0;
    /// The page's movie has been made, or the page was dropped before that.
    virtual void OnOpenComplete(SwfPlayerBase *player, std::uint32_t pageId) = 0;

protected:
    ~SwfPlayerSink() = default;
};

/// Turns a page of a shared document, a SWF movie or a JPEG, into pixels, and plays its steps and its transition.
/// It lives on its host's thread.
class SwfPlayerBase
{
public:
    virtual void SetSink(SwfPlayerSink *sink) = 0;

    /// Between FreeRender() and InitRender() nothing is opened or drawn.
    virtual int InitRender() = 0;
    virtual void FreeRender() = 0;

    /// 1 when the page is open. The next Render() has its movie read elsewhere, and the page before stays until then.
    virtual int OpenFile(const char *swf, int swfLength, const char *xml, int xmlLength, std::uint32_t pageId) = 0;
    virtual int OpenFile(const std::string &swfPath, const std::string &xmlPath, std::uint32_t pageId) = 0;
    virtual void CloseFile() = 0;
    /// Shows the page again, at the step where it is.
    virtual int ReOpenFile() = 0;
    [[nodiscard]] virtual bool IsLoad() const = 0;
    /// Whether the page before is still to be seen. NeedDraw() tells when that may have changed.
    [[nodiscard]] virtual bool isBehind() const = 0;

    /// Fills all that the painter reaches with the background, and draws the page in its rectangle.
    virtual void Render(QPainter &painter) = 0;
    /// In pixels of the device, whatever its pixel ratio is.
    virtual void SetRect(float x, float y, float width, float height) = 0;
    virtual void SetBackgroundColor(int red, int green, int blue) = 0;

    [[nodiscard]] virtual int GetStepCount() const = 0;
    virtual void GotoAnimation(int step, bool play) = 0;
    /// The step chosen, or -1 where there is none.
    virtual int NextAnimation() = 0;
    virtual int PrevAnimation() = 0;
    virtual void OnTimer() = 0;
    /// 2 is step 2, 2.5 is half way to step 3, and -0.5 half way through the page's transition.
    virtual void DrawTransition(float position) = 0;

    [[nodiscard]] virtual int GetVersion() const = 0;
    /// Of the movie, in pixels; 0 before it is made.
    [[nodiscard]] virtual int GetWidth() const = 0;
    [[nodiscard]] virtual int GetHeight() const = 0;

    /// For all players: whether a movie keeps its proportions.
    virtual void SetGlobalOption(int letterbox) = 0;
    [[nodiscard]] virtual int GetGlobalOption() const = 0;
    /// For all players: whether letters are prepared at load. It is only kept: here they always are.
    virtual void SetLoadOption(int postLoad) = 0;
    [[nodiscard]] virtual int GetLoadOption() const = 0;
    /// Movies with that many bitmaps and fonts, or more, are refused; 0 for no limit.
    virtual void SetTextureLimit(int limit) = 0;

protected:
    ~SwfPlayerBase() = default;
};

[[nodiscard]] SwfPlayerBase *CreateSwfPlayer();
void ReleaseSwfPlayer(SwfPlayerBase *player);
