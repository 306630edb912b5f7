// Loaded into a program through LD_PRELOAD, this ends it once its first picture is on the screen.

#include <QCoreApplication>

#include <cstdlib>

namespace {

struct Watcher : QObject {
    using QObject::QObject;

    bool eventFilter(QObject *, QEvent *event) override
    {
        if (event->type() == QEvent::Paint)
            QMetaObject::invokeMethod(
                this, [] { std::_Exit(0); }, Qt::QueuedConnection);
        return false;
    }
};

void watch() { qApp->installEventFilter(new Watcher(qApp)); }

}

Q_COREAPP_STARTUP_FUNCTION(watch)
