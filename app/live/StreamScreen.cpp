/*
 * Gives the live screens their common frame: the picture, the corner buttons, the way out and the
 * saving of a still. Rotation is allowed from viewWillAppear() to viewWillDisappear(), while
 * staying awake lasts from viewDidLoad() to viewRemoved() unless a subclass changes it with
 * setAwake(). A subclass calls the base viewDidLoad() before it uses video.
 */
#include "app/live/StreamScreen.h"

#include "app/session/Application.h"
#include "app/session/Undisturbed.h"
#include "platform/base/Background.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/device/StayAwake.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Steps.h"

#include <QDir>

namespace {

bool saveAsNext(const QImage &picture, const QString &stem)
{
    for (int number = 0;; ++number) {
        QFile file(stem + '_' + QString::number(number) + ".jpg");
        // NewOnly creates the file or fails if it exists, in one step. So no older picture is
        // overwritten, and two captures at once cannot take the same number: with _0 and _1 there,
        // the next becomes _2.
        if (file.open(QFile::NewOnly, QFile::ReadOwner | QFile::WriteOwner)) {
            // The last bytes may still be in the file's buffer after save(), so a full disk can
            // show only at flush(). A file that is not whole is removed.
            const bool saved = picture.save(&file, "JPEG", 90) && file.flush();
            if (!saved)
                file.remove();
            return saved;
        }
        // If the file could not be created and does not exist either, a higher number would not
        // help. Without this check the loop would not end in a folder that cannot be written.
        if (!file.exists())
            return false;
    }
}

}

StreamScreen::StreamScreen()
{
    setBarHidden(true);
    setBackHidden(true);
    setHidesTabBar(true);
}

void StreamScreen::viewDidLoad()
{
    setAwake(true);
    undisturbed::whileShown(this);
    // Created before the buttons, because later siblings lie above earlier ones in Qt.
    video = new VideoView(this);
    place(video, [this] { return rect(); });
    addCornerButton(0, "Icon_live_close", text("live.close"), [this] { backBtnMethod(); });
}

void StreamScreen::viewWillAppear() { Application::instance().setAllowRotation(true); }

// What a notice leads to stands upright.
void StreamScreen::viewWillDisappear() { Application::instance().setAllowRotation(false); }

void StreamScreen::viewRemoved()
{
    isLeaving = true;
    setAwake(false);
}

void StreamScreen::setAwake(bool wanted)
{
    // The pointer is also the state, so asking twice for the same thing makes no second StayAwake.
    if (bool(awake) != wanted)
        delete std::exchange(awake, wanted ? new StayAwake(this) : nullptr);
}

// The turning of the window is all the movement that leaving needs.
void StreamScreen::backBtnMethod()
{
    if (std::exchange(isLeaving, true))
        return;
    goBack(*this, false);
}

Button *StreamScreen::addCornerButton(int position, const QString &picture, const QString &name,
                                      std::function<void()> action)
{
    auto *button = new Button({}, {.fill = {0, 0, 0, 100}, .radius = 15}, this);
    button->setPicture(picture, {18, 18});
    button->setAccessibleName(name);
    button->setToolTip(name);
    place(button, [=, this] { return QRect(width() - 40 * (position + 1), 20, 30, 30); });
    connect(button, &Button::clicked, this, std::move(action));
    return button;
}

void StreamScreen::capture(const QString &stem)
{
    // Taken before the background work starts, so the file shows the moment of the call and not a
    // later frame.
    const QImage picture = video->picture();
    if (picture.isNull())
        return hints::showError(text("live.noPicture"));
    const QString folder = folders::documents();
    inBackground([=] { return saveAsNext(picture, folder + '/' + stem); }, this,
                 [folder](bool saved) {
                     if (saved) // in the client's own folder, which nobody would guess
                         hints::showSuccess(text("live.captured").arg(QString(folder).replace(QDir::homePath(), "~")));
                     else
                         hints::showError(text("live.notCaptured"));
                 });
}
