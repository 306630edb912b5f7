#pragma once

#include <QWidget>

/// The panel behind the toolbar's plus: a picture, a place, the camera and, with one other person, the two calls.
class DXChatBarMoreView : public QWidget
{
    Q_OBJECT

public:
    DXChatBarMoreView(bool isChatGroup, QWidget *parent);

signals:
    void moreViewPhotoAction();
    void moreViewLocationAction();
    void moreViewTakePicAction();
    void moreViewAudioCallAction();
    void moreViewVideoCallAction();
};
