#include "app/chat/screen/ChatComposer.h"

#include "app/chat/input/DXChatBarMoreView.h"
#include "app/chat/input/DXMessageToolBar.h"
#include "app/chat/input/RecordButton.h"
#include "app/chat/location/LocationViewController.h"
#include "app/chat/screen/ChatHistory.h"
#include "app/chat/viewers/CameraViewController.h"
#include "app/chat/voice/CPCDDeviceManager.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/utils/CameraPermission.h"
#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/Photos.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QRandomGenerator>
#include <QTimer>

namespace {

CPCDDeviceManager &devices() { return CPCDDeviceManager::sharedInstance(); }

void setIsShowPicker(bool shown) { settings().set(keys::isShowPicker, shown); }

}

ChatComposer::ChatComposer(ViewController &screen, DXMessageToolBar &toolBar, ChatHistory &history)
    : QObject(&screen), screen(screen), toolBar(toolBar), history(history)
{
    using Bar = DXMessageToolBar;
    using More = DXChatBarMoreView;
    connect(&toolBar, &Bar::didSendText, this,
            [this](const QString &text) { send(&ChatSendHelper::sendTextMessageWithString, text); });
    connect(&toolBar, &Bar::didStartRecordingVoiceAction, this, &ChatComposer::didStartRecordingVoiceAction);
    connect(&toolBar, &Bar::didCancelRecordingVoiceAction, this, [] { devices().cancelCurrentRecording(); });
    connect(&toolBar, &Bar::didFinishRecoingVoiceAction, this, &ChatComposer::didFinishRecoingVoiceAction);
    connect(toolBar.moreView, &More::moreViewPhotoAction, this, &ChatComposer::moreViewPhotoAction);
    connect(toolBar.moreView, &More::moreViewTakePicAction, this, &ChatComposer::moreViewTakePicAction);
    connect(toolBar.moreView, &More::moreViewLocationAction, this, &ChatComposer::moreViewLocationAction);
    connect(toolBar.moreView, &More::moreViewAudioCallAction, this, [this] { callOut(Notifications::Call::Voice); });
    connect(toolBar.moreView, &More::moreViewVideoCallAction, this, [this] { callOut(Notifications::Call::Video); });
    connect(Window::key(), &Window::ledElsewhere, this, &ChatComposer::hideImagePicker);
}

ChatComposer::~ChatComposer()
{
    if (imagePicker)
        setIsShowPicker(false);
}

ChatComposer::Delivery ChatComposer::delivery() const
{
    return [chat = history.queue, history = QPointer(&history)](const std::function<CPMessagePtr()> &send) {
        if (history)
            history->addSentMessage(send);
        else
            chat.run(send);
    };
}

ChatSendHelper ChatComposer::helper() const { return {history.queue.chatter, history.queue.type}; }

void ChatComposer::moreViewPhotoAction()
{
    toolBar.endEditing();
    const auto chosen = [deliver = delivery(), helper = helper()](const QList<QImage> &pictures) {
        deliver([=] { return helper.sendImageMessageWithImage(pictures.first()); });
    };
    showPicker(photos::choose(this, 1, chosen, qApp));
}

void ChatComposer::moreViewTakePicAction()
{
    toolBar.endEditing();
    if (!device::hasCamera())
        return Alert{.title = text("setting.cameraNoAuthority"), .message = text("setting.cameraAuthority")}.show(this);
    if (!checkCameraPermission(this))
        return;
    auto *camera = new CameraViewController;
    connect(camera, &CameraViewController::photographed, this,
            [this](const QImage &picture) { send(&ChatSendHelper::sendImageMessageWithImage, picture); });
    connect(camera, &CameraViewController::filmed, this,
            [this](const QString &path) { send(&ChatSendHelper::sendVideo, path); });
    showPicker(camera);
    screen.present(camera);
}

void ChatComposer::showPicker(QObject *picker)
{
    imagePicker = picker;
    setIsShowPicker(true);
    history.setIsInvisible(true);
    connect(picker, &QObject::destroyed, this, [this] {
        setIsShowPicker(false);
        history.setIsInvisible(!screen.isOnScreen());
    });
}

void ChatComposer::hideImagePicker()
{
    if (auto *camera = qobject_cast<ViewController *>(imagePicker))
        camera->dismiss(false);
    else if (imagePicker)
        imagePicker->deleteLater();
}

void ChatComposer::moreViewLocationAction()
{
    toolBar.endEditing();
    auto *map = new LocationViewController;
    connect(map, &LocationViewController::sendLocationLatitude, this,
            [this](double latitude, double longitude, const QString &address) {
                send(&ChatSendHelper::sendLocationLatitude, latitude, longitude, address);
            });
    screen.navigation()->push(map);
}

void ChatComposer::callOut(Notifications::Call type)
{
    toolBar.endEditing();
    // First, so that the reason why there is no call takes its place.
    if (type == Notifications::Call::Voice)
        ViewController::showHint("正在连接,请稍候...");
    emit Notifications::instance().callOutWithChatter(history.queue.chatter, type);
}

void ChatComposer::didStartRecordingVoiceAction()
{
    const QString name = QString::number(QDateTime::currentSecsSinceEpoch())
        + QString::number(QRandomGenerator::global()->bounded(100000));
    if (const std::optional<VoiceError> error = devices().asyncStartRecordingWithFileName(name))
        hints::showError(error->text);
}

void ChatComposer::didFinishRecoingVoiceAction()
{
    if (!devices().isRecording())
        return;
    const auto ended = [deliver = delivery(), helper = helper(), self = QPointer(this)](const RecordedVoice &voice) {
        if (!voice.error)
            deliver([=] { return helper.sendVoice(voice.path, voice.duration); });
        else if (self)
            self->showFailure(*voice.error);
    };
    devices().asyncStopRecordingWithCompletion(&devices(), ended);
}

void ChatComposer::showFailure(const VoiceError &error)
{
    hints::showError(error.code == VoiceError::TooShort ? text("media.timeShort") : error.text);
    toolBar.recordButton->setEnabled(false);
    QTimer::singleShot(1000, toolBar.recordButton, [this] { toolBar.recordButton->setEnabled(true); });
}
