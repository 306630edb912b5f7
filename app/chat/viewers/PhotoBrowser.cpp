/*
 * Pages through photos that can be zoomed, saved or copied. Pages are built on demand, from a
 * picture in memory or from an address that is loaded. Each page is a ZoomView around a
 * PictureView, and the key handling and the actions rely on that structure. Saving runs in the
 * background and reports its result even when the browser has closed.
 */
#include "app/chat/viewers/PhotoBrowser.h"

#include "platform/base/Background.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/PageView.h"
#include "platform/ui/scrolling/ZoomView.h"

#include <QClipboard>
#include <QDateTime>
#include <QDir>
#include <QGuiApplication>
#include <QKeyEvent>
#include <QStandardPaths>
#include <QStyleHints>

namespace {

bool saveAmongPictures(const QImage &picture)
{
    const QDir folder(QStandardPaths::writableLocation(QStandardPaths::PicturesLocation));
    // The milliseconds keep apart the names of pictures saved within the same second.
    const QString name = QDateTime::currentDateTime().toString("'Tovani_'yyyyMMdd_HHmmss_zzz'.jpg'");
    const QByteArray jpeg = jpegOf(picture, 92);
    // The steps run from left to right and stop at the first failure, so a picture that cannot be
    // encoded leaves neither folder nor file behind.
    return !jpeg.isEmpty() && folder.mkpath(".") && folders::writeFile(folder.filePath(name), jpeg);
}

}

PhotoBrowser::PhotoBrowser(const QList<Photo> &photos) : photos(photos) { setBackground(Qt::black); }

void PhotoBrowser::viewDidLoad()
{
    pages = new PageView(this);
    place(pages, [this] { return rect(); });
    pages->pageCount = [this] { return int(photos.size()); };
    pages->makePage = [this](int page) { return makePage(photos[page]); };
    // Needs both callbacks above. The buttons are made afterwards, which puts them on top of the
    // pages.
    pages->reload();

    const auto addButton = [this](const QString &picture, const QString &name, bool atRight, auto action) {
        auto *button = new Button({}, {.fill = {0, 0, 0, 100}, .radius = 17}, this);
        button->setPicture(picture, {20, 20});
        button->setAccessibleName(text(name));
        // At a width of 320 the right button starts at 276 and ends 10 before the edge, the same
        // margin as on the left.
        place(button, [=, this] { return QRect(atRight ? width() - 44 : 10, 20, 34, 34); });
        connect(button, &Button::clicked, this, action);
    };
    addButton("browser_close", "browser.close", false, [this] { dismiss(); });
    addButton("browser_actions", "browser.actions", true, [this] { offerActions(); });
}

QWidget *PhotoBrowser::makePage(const Photo &photo)
{
    auto *view = new PictureView;
    if (const QImage *picture = std::get_if<QImage>(&photo))
        view->setPicture(QPixmap::fromImage(*picture));
    else
        pictures::load(*view, std::get<QUrl>(photo).toString());
    auto *page = new ZoomView(view);
    // A tap closes the browser, unless it turns out to be the first half of the double tap that zooms.
    onTap(page, [=, this] {
        // The zoom at the tap is compared with the zoom after the double-click interval. A double
        // tap has changed it by then, so nothing closes; a page that was already zoomed stays open
        // too. With the page as context, the timer dies with it, and isOnScreen covers a browser
        // closed in the meantime.
        QTimer::singleShot(QGuiApplication::styleHints()->mouseDoubleClickInterval(), page,
                           [=, this, zoom = page->zoom()] {
                               if (zoom == 1 && page->zoom() == 1 && isOnScreen())
                                   dismiss();
                           });
    });
    return page;
}

void PhotoBrowser::keyPressEvent(QKeyEvent *event)
{
    // The arrows stop at the ends: on the last of three photos, Right asks for 3 and gets 2. Other
    // keys go to the page, and the cast holds because makePage makes nothing but ZoomViews.
    if (event->key() == Qt::Key_Escape)
        dismiss();
    else if (event->key() == Qt::Key_Left || event->key() == Qt::Key_Right)
        pages->turnTo(
            std::clamp(pages->current() + (event->key() == Qt::Key_Left ? -1 : 1), 0, int(photos.size()) - 1));
    else
        static_cast<ZoomView *>(pages->pageAt(pages->current()))->scrollByKey(event->key());
}

void PhotoBrowser::offerActions()
{
    // There is no picture while one is still loading, and then no actions are offered.
    const QImage picture = pages->pageAt(pages->current())->findChild<PictureView *>()->picture().toImage();
    if (picture.isNull())
        return;
    // Holds the picture as it was when the sheet opened. The number is the position in the choices
    // below: 0 saves, the other copies.
    const auto chosen = [=, this](int choice) {
        if (choice == 0)
            return save(picture);
        QGuiApplication::clipboard()->setImage(picture);
        hints::showSuccess(text("browser.copied"));
    };
    ActionSheet{.choices = {text("browser.save"), text("browser.copy")}, .chosen = chosen}.show(this);
}

void PhotoBrowser::save(const QImage &picture)
{
    // The application is the context instead of the browser, so the hint still appears if the
    // student has closed the browser by then.
    inBackground([picture] { return saveAmongPictures(picture); }, qApp,
                 [](bool saved) {
                     if (saved)
                         hints::showSuccess(text("browser.saved"));
                     else
                         hints::showError(text("browser.notSaved"));
                 });
}
