#pragma once

#include "app/chat/screen/ChatSendHelper.h"
#include "app/session/Notifications.h"

#include <QPointer>

class ChatHistory;
class DXMessageToolBar;
class ViewController;
struct VoiceError;

/// Turns what the student does at the input bar into messages and calls.
class ChatComposer : public QObject
{
    Q_OBJECT

public:
    ChatComposer(ViewController &screen, DXMessageToolBar &toolBar, ChatHistory &history);
    ~ChatComposer() override;

    /// Takes away the camera or the choice of a picture.
    void hideImagePicker();

private:
    template <typename... Parameters, typename... Values>
    void send(CPMessagePtr (ChatSendHelper::*operation)(Parameters...) const, const Values &...values)
    {
        delivery()(std::bind_front(operation, helper(), values...));
    }
    /// Sends also when the student has left the chat meanwhile.
    using Delivery = std::function<void(std::function<CPMessagePtr()> send)>;
    Delivery delivery() const;
    ChatSendHelper helper() const;

    void moreViewPhotoAction();
    void moreViewTakePicAction();
    void moreViewLocationAction();
    void callOut(Notifications::Call type);
    void showPicker(QObject *picker);
    void didStartRecordingVoiceAction();
    void didFinishRecoingVoiceAction();
    void showFailure(const VoiceError &error);

    ViewController &screen;
    DXMessageToolBar &toolBar;
    ChatHistory &history;
    QPointer<QObject> imagePicker;
};
