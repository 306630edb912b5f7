#pragma once

#include "classroom/ui/facade/delegates/BKBroadcastAudioDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastDelegate.h"
#include "classroom/ui/facade/delegates/BKBroadcastDocumentDelegate.h"
#include "platform/ui/screens/ViewController.h"

#include <QTimer>

class BKDocView;
class Label;
class Reply;
class RoomChat;
class TeacherVideo;

/// One tutoring lesson, on a window turned to its side: the teacher's documents, video and chat. It ends once, by the
/// student, the time, the room or the service's bill; then the bill is shown.
class OTORealTimeVC : public ViewController
{
    Q_OBJECT

public:
    OTORealTimeVC(const BKConnectInfo &connectInfo, const QString &room_id);
    ~OTORealTimeVC() override;

    void viewDidLoad() override;
    void viewWillAppear() override;
    void viewWillDisappear() override;
    void viewRemoved() override;

private:
    void setup();
    void followRoom();
    void followDocuments();
    void followDevices();
    void didLoseDevice(device::Kind kind, const QString &reason);
    void initBroadCastManager();
    void didReceiveBroadcastConnectResult(BKConnectResult result);
    void askForUpgrade(const QString &address);
    void activateSpeaker();
    void received(const QVariantMap &message);
    void showTimeLeft();
    void timeAction();
    void back();
    void exitRoomMethod();
    void billed(const Reply &reply);
    void showBill();
    void giveUpBill();
    bool leaveRoom();

    BKConnectInfo connectInfo;
    QString room_id, token; // the token of the student whose lesson it is
    BKBroadcastDelegate broadcastDelegate;
    BKBroadcastAudioDelegate audioDelegate;
    BKBroadcastDocumentDelegate documentDelegate;

    QWidget *stage = nullptr; // all that is seen of the lesson; it goes with it
    BKDocView *docView = nullptr;
    TeacherVideo *video = nullptr;
    RoomChat *bottomView = nullptr;
    Label *noticeLabel = nullptr;

    QVariantMap socketDict; // the bill
    qint64 countDown = 0;
    QTimer timer, billIsLate;
    QMap<device::Kind, QString> lostDevices; // and why
    bool isActivateSpeaker = false;
    bool isInitiative = false; // the lesson is over
    bool isBilled = false;     // or the bill was given up
};
