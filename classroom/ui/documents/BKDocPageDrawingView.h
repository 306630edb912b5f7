#pragma once

#include "classroom/ui/documents/BKDocAnnoDrawingView.h"
#include "classroom/ui/documents/BKDocPageLabelView.h"
#include "classroom/ui/slides/SwfPlayerBase.h"

#include <QTimer>

/// One page of a document: its slide, fitted into the view, with the annotations over it.
class BKDocPageDrawingView : public QWidget, private SwfPlayerSink
{
public:
    explicit BKDocPageDrawingView(QWidget *parent = nullptr);

    /// The slide is opened only when it is another one than before; the annotations are always drawn anew.
    void drawPage(const BKDocPagePtr &page, quint32 docID);
    void drawAnno(const BKAnnoPtr &anno, const BKDocPagePtr &page);
    /// The slide stays, without its annotations, until another one comes.
    void clearLastPageAndAnno();

    [[nodiscard]] std::optional<quint32> shownDocument() const
    {
        return opened ? std::optional(opened->docID) : std::nullopt;
    }
    [[nodiscard]] bool isPageLoaded() const { return opened && !opened->pageData.isEmpty(); }

    void goToAnimationStep(int step) { m_player->GotoAnimation(step, true); }
    [[nodiscard]] int getCurrentDocAnnoStepCount() const { return m_player->GetStepCount(); }

    /// Stretches the page over the whole view.
    void setFullMode(bool full);
    void setGlkBackColor(int red, int green, int blue);
    void setlimitTextureCount(int limit) { m_player->SetTextureLimit(limit); }

    void glkFreeRender() { m_player->FreeRender(); }
    void glkInitRender() { m_player->InitRender(); }
    void glkReOpenFile() { m_player->ReOpenFile(); }

protected:
    void paintEvent(QPaintEvent *event) override;
    void resizeEvent(QResizeEvent *event) override;

private:
    struct Slide {
        quint32 docID, pageID;
        QByteArray pageData, aniCfg;

        bool operator==(const Slide &) const = default;
    };

    void showAnnosOf(const BKDocPagePtr &page);
    void fit();

    void OnBeginDraw(SwfPlayerBase *) override {}
    void OnEndDraw(SwfPlayerBase *) override {}
    void OnSetTimer(SwfPlayerBase *) override;
    void OnKillTimer(SwfPlayerBase *) override { mDocSwftimer.stop(); }
    void NeedDraw(SwfPlayerBase *) override;
    void OnOpenComplete(SwfPlayerBase *, std::uint32_t) override;

    const std::unique_ptr<SwfPlayerBase, decltype(&ReleaseSwfPlayer)> m_player{CreateSwfPlayer(), ReleaseSwfPlayer};
    QTimer mDocSwftimer;
    BKDocPageLabelView *const annoLabelView = new BKDocPageLabelView(this);
    BKDocAnnoDrawingView *const annoDrawingView = new BKDocAnnoDrawingView(this);

    BKDocPagePtr docPage;
    std::optional<Slide> opened;
    QRectF fitted; // where the page lies
    bool fullMode = false;
};
