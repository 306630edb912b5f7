#include "app/homework/question/AnswerPicture.h"

#include "app/common/views/HYAvatarBrowser.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/Hints.h"

#include <QDir>

namespace answerpicture {

void fetch(const QString &place, QObject *asker, std::function<void(const QPixmap &)> done)
{
    const auto give = [done = std::move(done)](const QPixmap &picture) {
        if (picture.isNull())
            hints::showError(text("answers.pictureUnreachable"));
        else
            done(picture);
    };
    // The service may name any file of this machine as an answer's picture.
    if (!QDir::cleanPath(place).startsWith(folders::temporary() + '/'))
        return PictureLoader::instance().fetch(QUrl(place), asker, give);
    QFile file(place);
    give(QPixmap::fromImage(file.open(QIODevice::ReadOnly) ? PictureLoader::decode(file) : QImage()));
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
