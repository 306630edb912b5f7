#pragma once

#include <QVariantMap>
#include <QWidget>

class Label;
class PictureView;

/// The three lists of classes, by the service's numbers for them.
enum class LiveState { living = 1, replay, announced };

/// The card of one class, in a list with two of them side by side.
class LiveCollectionViewCell : public QWidget
{
public:
    explicit LiveCollectionViewCell(QWidget *parent);

    static int rowHeight();
    void show(const QVariantMap &item, LiveState state, bool isLeft);

protected:
    void resizeEvent(QResizeEvent *) override { arrange(); }

private:
    void arrange();

    QWidget *card;
    PictureView *liveIcon;
    QWidget *imageMask;
    PictureView *liveState;
    QWidget *band; // under the time, which would otherwise stand on the cover's own words
    Label *lblMsg;
    Label *lblLiveTitle;
    bool isLeft = true;
};
