#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QTimer>

class Button;
class Label;
class PictureView;
class Reply;

/// Submits a question and waits for the service's word on the tutoring channel: no teacher, wait, or the room to go
/// to. However the student leaves before that, the question is withdrawn.
class FindTeacherVC : public ViewController
{
    Q_OBJECT

public:
    struct Question {
        QString picUrl, subjectID, gradeStr;
    };

    explicit FindTeacherVC(const Question &question);

    void viewDidLoad() override;
    void viewRemoved() override { cancleSubmitQuestion(); }

private:
    void createUI();
    void updataMethod(const QString &type);
    void submitted(const Reply &reply);
    void refused(const Reply &reply);
    void showAlertWithFirstOrder();
    void notEnoughBalance(const QString &reason);
    void RechargeSuccessMethod();
    void received(const QVariantMap &message);
    void animate(const QString &frames);
    void notFindTeaMethod();
    void openRoom(const QVariantMap &message);
    void cancleSubmitQuestion();
    void backBtnMethod();

    /// A question that is being submitted, or on offer. The reply may outlive the screen, and the student's stay.
    struct Offer {
        void withdraw() const;

        QString token; // of the student who asks
        QString questionID = {};
        bool isHeardOf = false;                                        // over the channel, so the service has it
        std::unique_ptr<QObject> search = std::make_unique<QObject>(); // until it was in vain, or is withdrawn
    };

    Question question;
    std::unique_ptr<QObject> turn; // awaited, before there is an offer
    std::shared_ptr<Offer> offer;
    bool hasTeacher = false;
    QString contentStr = "正在为您连线老师\n请稍后...";
    PictureView *gifImageView = nullptr;
    Label *contentLabel = nullptr;
    Button *cancleBtn = nullptr;
    QTimer timer, animation;
};
