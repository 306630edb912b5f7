#pragma once

#include <QObject>
#include <QVariantMap>

#include <memory>

class CPMessage;

/// What screens that do not know each other tell one another: emit Notifications::instance().red_news().
class Notifications : public QObject
{
    Q_OBJECT

public:
    enum class Call { Voice, Video };
    Q_ENUM(Call)

    static Notifications &instance()
    {
        static Notifications notifications;
        return notifications;
    }

signals:
    /// A student has signed in, or has left; session:: tells which. The screens of who has left go by themselves.
    /// Whoever else holds something of a student lets go of it.
    void studentChanged();

    /// Only the messaging engine's own state, which comes and goes while the student stays: false after a sign-in or a
    /// logout there, true after an automatic login that failed.
    void loginStateChange(bool loginFailed);
    void loadFriendListData();

    void MessagesCountChanged();
    void red_news();
    void applycountIsEmpty();
    void callOutWithChatter(const QString &chatter, Notifications::Call type);
    void callControllerClose();
    /// The record of a finished call, which ChatEvents stores and its chat shows.
    void insertCallMessage(const std::shared_ptr<CPMessage> &record);

    /// For the chat of a group: its messages are to go; the student has left or destroyed it.
    void RemoveAllMessages(const QString &groupId);
    void ExitGroup();

    /// Whether there are push messages that the student has not read.
    void notRead();
    void read();
    void pushReceived();

    /// The service has taken answers to a homework, or may have: what the lists of homework show is out of date.
    void refreshDataList();

    /// For the home page: open the page of a push; open the homework list behind the login, or without asking.
    void jPushMsg(const QVariantMap &payload);
    void PresentView();
    void PresentViewPaper();

    void customAlertView();
    /// The school picker has left a name in the setting "school".
    void chooseSchool();
    void EnterForegroundActivateSpeaker(bool active);

    /// The service has told what students may pay for, in the settings "pay" and "recharge".
    void paymentsTold();

    void weiXinNotification();
    void weiXinNotification1();
    void zhiFuBaoNotification();
};
