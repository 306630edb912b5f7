#include "platform/ui/screens/WebEngine.h"

#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/Module.h"

#include <QFileInfo>
#include <QLoggingCategory>
#include <QOpenGLContext>

#include <atomic>

#include <unistd.h>

QT_BEGIN_NAMESPACE
Q_GUI_EXPORT void qt_gl_set_global_share_context(QOpenGLContext *context);
Q_GUI_EXPORT QOpenGLContext *qt_gl_global_share_context();
QT_END_NAMESPACE

namespace {

using Maker = WebEngine *(QWidget *parent, WebEngine::PictureFile findPicture, WebEngine::Secured secured);

QString findPicture(const QString &path)
{
    const QString file = QFileInfo(path).canonicalFilePath();
    for (const QString &folder : {folders::temporary(), folders::documents(), folders::caches()})
        if (file.startsWith(QFileInfo(folder).canonicalFilePath() + '/'))
            return file;
    return {};
}

// The browser finds no graphics card, as it should, and warns of that outside any category that could be switched off.
void dropGraphicsWarning()
{
    static std::atomic<QtMessageHandler> next;
    next = qInstallMessageHandler([](QtMsgType type, const QMessageLogContext &context, const QString &text) {
        if (const QtMessageHandler handler = next; handler && !text.startsWith("No suitable graphics backend"))
            handler(type, context, text);
    });
}

// The browser is set up by variables. This is done before main(): later, other threads may be reading the environment.
[[maybe_unused]] const bool isPrepared = [] {
    // It refuses to start as root with its sandbox on.
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    // Our own pages share one process: the next question is there sooner, and takes less memory. The bars of the others
    // lie over them, as the client's own do, and take no room. It draws formulas, if asked to.
    const QByteArray flags =
        " --process-per-site --enable-features=OverlayScrollbar --enable-blink-features=MathMLCore";
    qputenv("QTWEBENGINE_CHROMIUM_FLAGS", (qgetenv("QTWEBENGINE_CHROMIUM_FLAGS") + flags).trimmed());
    // Without the graphics card: with it, Qt would close the window and open another for the first page.
    return qputenv("QT_QUICK_BACKEND", "software");
}();

// The browser asks for one, although its pages are drawn in software.
void shareGraphicsContext()
{
    if (!qt_gl_global_share_context())
        qt_gl_set_global_share_context(new QOpenGLContext); // for the rest of the program's life
}

bool isLoaded = false;

Maker *loadModule()
{
    QLoggingCategory::setFilterRules("qt.webenginecontext.info=false"); // a page of its settings, at every start
    shareGraphicsContext();
    dropGraphicsWarning();
    return modules::function<Maker>("platform_web", "makeWebEngine");
}

}

WebEngine *WebEngine::make(QWidget *parent)
{
    static Maker *const maker = loadModule();
    isLoaded = maker;
    return maker ? maker(parent, &findPicture, &configuration::secured) : nullptr;
}

void WebEngine::forgetVisitor()
{
    if (isLoaded)
        modules::function<void()>("platform_web", "forgetVisitor")();
}
