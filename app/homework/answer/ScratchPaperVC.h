#pragma once

#include <QWidget>

class DrawWallView;

/// Scratch paper over the question that it is for: dark and clear, so that the question can be read while the student
/// draws the answer. Show it with Window::addOverlay(); it closes itself.
class ScratchPaperVC : public QWidget
{
    Q_OBJECT

public:
    ScratchPaperVC();

    /// The drawing to go on with.
    void getBKImage(const QImage &drawing);

signals:
    /// The student has saved the drawing. Closing the paper is not reported.
    void getImageTapAction(const QImage &drawing);

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void navigtionBarLeftDidTap();
    void navigtionBarClearDidTap();
    void navigtionBarRevokeDidTap();
    void navigtionBarAdvanceDidTap();
    void navigtionBarSaveDidTap();

    DrawWallView *drawView;
};
