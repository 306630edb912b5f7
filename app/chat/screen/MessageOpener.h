#pragma once

#include "app/chat/rows/Router.h"

#include <QPointer>

class ChatHistory;
class ChatTable;
class ViewController;

/// What a tap in a row does: opens the link, the picture, the video or the place, plays the voice, or sends again.
class MessageOpener : public QObject
{
    Q_OBJECT

public:
    MessageOpener(ViewController &screen, ChatTable &table, ChatHistory &history);

    void open(const RouterEvent &event);
    void stopVoice();
    /// Takes away the picture or the video that is being looked at.
    void closeViewer();

private:
    void chatAudioCellBubblePressed(const MessageModelPtr &model);
    void chatImageCellBubblePressed(const MessageModelPtr &model);
    void chatVideoCellPressed(const MessageModelPtr &model);
    void showImage(const MessageModelPtr &model);

    /// Downloads the message's file if it is not here, behind a progress hint.
    void withFile(const MessageModelPtr &model, const QString &progress, const QString &failure,
                  std::function<void()> use);

    ViewController &screen;
    ChatTable &table;
    ChatHistory &history;
    QPointer<ViewController> viewer;
};
