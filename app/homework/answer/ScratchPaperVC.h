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

    /// What is drawn so far; nothing when the student has added nothing or has closed the paper.
    QImage unsaved() const;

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
