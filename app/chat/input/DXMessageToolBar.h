#pragma once

#include "platform/ui/controls/Panel.h"

#include <QPointer>

class Button;
class DXChatBarMoreView;
class DXFaceView;
class DXRecordView;
class RecordButton;
class XHMessageTextView;

/// The input bar of a chat: a text field or the record button, and below them the emoji keyboard or the "more" panel.
/// It keeps to its parent's bottom edge and grows upwards. It sends and records nothing: it tells its owner.
class DXMessageToolBar : public Panel
{
    Q_OBJECT

public:
    static constexpr int defaultHeight = 46;
    /// Far more would stall the field at every key, and a chat server ends the link of who sends it.
    static constexpr int longestText = 10'000;

    /// Groups and rooms have no call buttons.
    DXMessageToolBar(bool isChatGroup, QWidget *parent);
    ~DXMessageToolBar() override;

    /// Closes the panel. The machine's keys stay with the text.
    void endEditing();
    /// Ends a touch of the record button; no signal follows from it.
    void cancelTouchRecord();

    XHMessageTextView *const inputTextView;
    RecordButton *const recordButton;
    DXChatBarMoreView *const moreView;

signals:
    void didChangeFrameToHeight(int height);
    /// The text is not empty, and has left the field.
    void didSendText(const QString &text);

    /// The record view lies hidden in the middle of the parent. The bar shows it if the device manager records after
    /// this signal, and tells the student when the microphone fails meanwhile.
    void didStartRecordingVoiceAction();
    void didCancelRecordingVoiceAction();
    void didFinishRecoingVoiceAction();

protected:
    bool eventFilter(QObject *parent, QEvent *event) override;

private:
    enum class Mode { Text, Voice, Faces, More };

    Button *addSwitch(Mode switched, const char *name);
    void setupField();
    void setupRecording();
    DXFaceView *makeFaceView();
    void toggle(Mode switched);
    void setMode(Mode next);
    void send();
    void arrange();

    Mode mode = Mode::Text;
    Button *styleChangeButton;
    Button *faceButton;
    Button *moreButton;
    DXFaceView *faceView = nullptr;    // made when first shown
    QPointer<DXRecordView> recordView; // the parent's
};
