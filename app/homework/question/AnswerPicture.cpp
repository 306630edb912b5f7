/*
 * Gets an answer's picture from a file or the web, within a time limit. The timer `wait` holds the
 * state of a request: while it runs, nothing has been handed over, and the picture or the timeout,
 * whichever is first, finishes it through `end`. `show` is such a request that opens the viewer
 * with its result.
 */
#include "app/homework/question/AnswerPicture.h"

#include "app/common/views/HYAvatarBrowser.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/pictures/PictureThreads.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"

#include <QDir>
#include <QTimer>

namespace answerpicture {
namespace {

constexpr int longestWait = 20'000; // milliseconds, also for a picture that trickles in

}

void fetch(const QString &place, QObject *asker, std::function<void(const QPixmap &)> done)
{
    const auto give = [done = std::move(done)](const QPixmap &picture) {
        if (picture.isNull())
            hints::showError(text("answers.pictureUnreachable"));
        else
            done(picture);
    };
    auto *wait = new QTimer(asker);
    wait->setSingleShot(true);
    // At a timeout the single-shot timer is no longer active, so `end` is called directly there:
    // `got` would drop it. `deleteLater` keeps the timer valid for the signal it is in and for the
    // last check in `fetch`.
    const auto end = [=](const QPixmap &picture) {
        wait->stop();
        wait->deleteLater();
        hints::endProgress(wait);
        give(picture);
    };
    QObject::connect(wait, &QTimer::timeout, wait, [=] { end({}); });
    // Started before the request, since a picture from memory comes at once and `got` drops what
    // comes while the timer is idle.
    wait->start(longestWait);
    const auto got = [=](const QPixmap &picture) {
        if (wait->isActive())
            end(picture);
    };
    // The service may name any file of this machine as an answer's picture.
    if (QDir::cleanPath(place).startsWith(folders::temporary() + '/'))
        onPictureThread([place] { return PictureLoader::read(PictureFile::at(place)); }, wait,
                        [got](const QImage &picture) { got(QPixmap::fromImage(picture)); });
    else
        PictureLoader::instance().fetch(QUrl(place), wait, got);
    if (wait->isActive()) // it was not in memory
        hints::showProgress(text("answers.pictureLoading"), wait);
}

void show(const QString &place, QWidget *page)
{
    fetch(place, page, [page](const QPixmap &picture) {
        PictureView view(page);
        view.setPicture(picture);
        view.setGeometry(QRect(page->rect().center(), QSize(1, 1)));
        HYAvatarBrowser::showImage(view);
    });
}

}
