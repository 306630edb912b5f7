#include "app/tutoring/question/InstantResponse.h"

#include "app/basicdata/ScreenSubjectAndGradeView.h"
#include "app/common/VUDFileHelper.h"
#include "app/common/views/HYAvatarBrowser.h"
#include "app/net/SocketManager.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/tutoring/question/FindTeacherVC.h"
#include "platform/base/Background.h"
#include "platform/base/Texts.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

constexpr int buttonHeight = 44;
constexpr double mostPixels = 1280 * 1280;

bool hasStudentID()
{
    bool isNumber = false;
    settings().text(keys::uid).toLongLong(&isNumber);
    return isNumber;
}

QByteArray smallJpegOf(const QImage &photo)
{
    return jpegOf(photo.scaled(reduced(photo.size(), mostPixels), Qt::IgnoreAspectRatio, Qt::SmoothTransformation), 85);
}

QString subjectID(const QString &grade, const QString &subject)
{
    for (const subjects::Entry &entry : subjects::all(grade))
        if (entry.name == subject)
            return entry.id;
    return "196";
}

}

InstantResponse::InstantResponse(const QImage &photo) : photo(photo)
{
    setTitle("拍照答疑");
    setHidesTabBar(true);
    setBackground(theme::background);
}

void InstantResponse::viewDidLoad()
{
    const auto row = [this](int fromBelow) {
        return QRect(theme::margin, height() - fromBelow * (buttonHeight + theme::margin), width() - 2 * theme::margin,
                     buttonHeight);
    };
    auto *picture = new PictureView(this);
    picture->setPicture(QPixmap::fromImage(photo));
    place(picture,
          [=] { return QRect(QPoint(theme::margin, theme::margin), row(2).topRight() - QPoint(0, theme::margin)); });
    onChoice(picture, [picture] { HYAvatarBrowser::showImage(*picture); });

    subjectButton = new Button(text("tutoring.chooseSubject"), outlinedButton, this);
    place(subjectButton, [=] { return row(2); });
    connect(subjectButton, &Button::clicked, this, &InstantResponse::chooseSubject);
    askButton = new Button(text("tutoring.ask"), filledButton, this);
    askButton->setEnabled(false);
    place(askButton, [=] { return row(1); });
    connect(askButton, &Button::clicked, this, &InstantResponse::upload);

    if (hasStudentID())
        SocketManager::defaultSocketManager();
    chooseSubject();
}

void InstantResponse::viewRemoved() { SocketManager::closeSocket(); }

void InstantResponse::chooseSubject()
{
    auto *chooser = new ScreenSubjectAndGradeView(grade + subject);
    connect(chooser, &ScreenSubjectAndGradeView::confirmed, this, [this](const QString &section, const QString &name) {
        grade = section;
        subject = name;
        subjectButton->setText(grade + subject);
        askButton->setEnabled(true);
    });
    chooser->showInView(this);
}

void InstantResponse::upload()
{
    if (!picUrl.isEmpty())
        return findTeacher();
    showHud(text("tutoring.uploading"));
    inBackground([photo = photo] { return smallJpegOf(photo); }, this,
                 [this](const QByteArray &jpeg) {
                     api().myPicAddToOTOWithac("public", jpeg, "filename", ".jpg", "image/jpeg",
                                               {this, [this](const Reply &reply) { uploaded(reply); }});
                 });
}

void InstantResponse::uploaded(const Reply &reply)
{
    hideHud();
    if (!reply.isAccepted())
        return hints::showError(reply.failureText());
    picUrl = reply.results("url").toString();
    if (picUrl.isEmpty())
        return hints::showError(text("tutoring.notUploaded"));
    findTeacher();
}

void InstantResponse::findTeacher()
{
    if (!isOnScreen()) { // he asks when he is back
        connect(this, &ViewController::seen, this, &InstantResponse::findTeacher, Qt::SingleShotConnection);
        return;
    }
    if (hasStudentID() && SocketManager::defaultSocketManager().isLoginSocket)
        return navigation()->push(
            new FindTeacherVC({picUrl, subjectID(grade, subject), grade == subjects::senior ? "2" : "1"}));
    hints::showError("网络异常,请退出重连!");
    SocketManager::closeSocket();
    if (hasStudentID())
        SocketManager::defaultSocketManager();
}
