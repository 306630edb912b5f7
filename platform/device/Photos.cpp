#include "platform/device/Photos.h"

#include "platform/base/Texts.h"
#include "platform/device/MediaDevices.h"
#include "platform/device/Viewfinder.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureFile.h"
#include "platform/pictures/PictureThreads.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/VideoView.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Owner.h"
#include "platform/ui/screens/ViewController.h"
#include "platform/ui/screens/Window.h"

#include <QFileDialog>
#include <QGuiApplication>
#include <QPointer>
#include <QStandardPaths>
#include <QTimer>
#include <QTouchEvent>
#include <QWindow>

namespace photos {
namespace {

constexpr double mostPixels = 16e6; // phones take more than Qt reads, and than anybody looks at
constexpr int patience = 300;       // milliseconds without a word on what is being done; most photos take less

const QStringList &kinds()
{
    static const QStringList kinds{"jpg", "jpeg", "png", "heic", "heif", "avif", "gif", "bmp", "webp"};
    return kinds;
}

// Some dialogs tell capitals apart, and cameras write IMG_0001.JPG. What is of another kind can be chosen, too, and the
// student hears why there is no photo.
QString filters()
{
    const QString names = "*." + kinds().join(" *.");
    return text("photo.files") + " (" + names + ' ' + names.toUpper() + ");;" + text("photo.allFiles") + " (*)";
}

QString complaintAbout(const QString &file)
{
    const QString kind = QFileInfo(file).suffix();
    const bool isKnown = kind.isEmpty() || kinds().contains(kind, Qt::CaseInsensitive);
    return isKnown ? text("photo.unreadable") : text("photo.unknownKind").arg(kind.toUpper());
}

// Pictures that cannot be read are left out. Writing on nothing would be black on black where a photo is looked at.
QList<QImage> read(const QStringList &files)
{
    QList<QImage> pictures;
    for (const QString &file : files)
        if (const QImage picture = PictureFile::chosenAt(file).readWithin(mostPixels); !picture.isNull())
            pictures.append(onWhite(picture));
    return pictures;
}

// A double tap chooses a file as the finger comes down. To Qt a finger whose window has gone would rest there for ever.
class FileDialog : public QFileDialog
{
public:
    using QFileDialog::QFileDialog;

    // Only the first finger is a mouse, too.
    bool eventFilter(QObject *receiver, QEvent *event) override
    {
        if (const auto *touch = dynamic_cast<QTouchEvent *>(event); touch && receiver == windowHandle())
            isTouched = touch->touchPointStates() & ~QEventPoint::States(QEventPoint::Released);
        return false;
    }

protected:
    void done(int result) override
    {
        setEnabled(false); // nothing is chosen twice
        if (isTouched || QGuiApplication::mouseButtons())
            QTimer::singleShot(20, this, [=, this] { done(result); });
        else
            QFileDialog::done(result);
    }

private:
    bool isTouched = false;
};

class CameraScreen : public ViewController
{
public:
    explicit CameraScreen(std::function<void(const QImage &)> taken) : taken(std::move(taken))
    {
        setBackground(Qt::black);
    }

    void viewDidLoad() override
    {
        view = new VideoView(this);
        place(view, {0, 0, 320, 470});
        auto *shutter = new Button(text("photo.take"), filledButton, this);
        place(shutter, {110, 490, 100, 50});
        connect(shutter, &Button::clicked, this, [this] {
            const QImage picture = view->picture();
            if (!picture.isNull())
                dismiss(true, [=, taken = taken] { taken(picture); });
        });
        auto *cancel = new Button(text("cancel"), {.fill = theme::clear}, this);
        place(cancel, {15, 490, 80, 50});
        connect(cancel, &Button::clicked, this, [this] { dismiss(); });
    }

    void viewWillAppear() override
    {
        camera.emplace(device::CameraOptions{.fps = 30}, view->inlet(), [this](const QString &reason) {
            QMetaObject::invokeMethod(this, [=, this] {
                dismiss();
                hints::showError(reason);
            });
        });
    }

    void viewWillDisappear() override { camera.reset(); }

private:
    std::function<void(const QImage &)> taken;
    VideoView *view = nullptr;
    std::optional<device::Viewfinder> camera;
};

}

void take(QObject *asker, std::function<void(const QImage &)> taken)
{
    if (!device::hasCamera()) {
        choose(asker, 1, [=](const QList<QImage> &pictures) { taken(pictures.first()); });
        return;
    }
    screenOf(asker)->present(new CameraScreen([asker = QPointer(asker), taken](const QImage &picture) {
        if (asker)
            taken(picture);
    }));
}

QObject *choose(QObject *asker, int most, std::function<void(const QList<QImage> &)> chosen, const QObject *receiver)
{
    // The name of a folder that is not there would be offered as a file's.
    const QDir album(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
    static QString folder = album.exists() ? album.path() : QDir::homePath();
    auto *dialog = new FileDialog(Window::key(), text("photo.choose"),
                                  QDir(folder).exists() ? folder : QDir::homePath(), filters());
    qApp->installEventFilter(dialog);
    dialog->setAttribute(Qt::WA_DeleteOnClose);
    dialog->setFileMode(most > 1 ? QFileDialog::ExistingFiles : QFileDialog::ExistingFile);
    // Where the desktop has no dialog of its own, Qt's is no wider than the window.
    dialog->setOptions(QFileDialog::ReadOnly | QFileDialog::HideNameFilterDetails);
    dialog->setViewMode(QFileDialog::List);
    for (const auto label : {QFileDialog::LookIn, QFileDialog::FileName, QFileDialog::FileType})
        dialog->setLabelText(label, " "); // they would leave no room for the folder's name
    dialog->resize(screenSize().width(), screenSize().height() * 2 / 3);
    // Not at once: the owner may be going because the whole window is.
    whenOwnerLeaves(asker, dialog,
                    [dialog] { QMetaObject::invokeMethod(dialog, Window::closeDialogs, Qt::QueuedConnection); });
    QObject::connect(dialog, &QFileDialog::filesSelected, asker, [=](const QStringList &files) {
        folder = QFileInfo(files.first()).path(); // the next picture is often beside this one
        const QPointer wait = new QObject(asker);
        QTimer::singleShot(patience, wait, [=] { hints::showProgress(text("photo.opening"), wait); });
        onPictureThread([=] { return read(files.mid(0, most)); }, receiver ? receiver : asker,
                        [=](const QList<QImage> &pictures) {
                            delete wait;
                            if (pictures.isEmpty())
                                hints::showError(complaintAbout(files.first()));
                            else
                                chosen(pictures);
                        });
    });
    dialog->open();
    return dialog;
}

}
