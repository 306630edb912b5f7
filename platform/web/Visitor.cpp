#include "platform/web/Visitor.h"

#include <QCoreApplication>
#include <QPointer>
#include <QWebEngineProfile>

namespace {

std::function<void(QWebEngineProfile &)> prepare;
std::shared_ptr<QWebEngineProfile> current;

}

std::shared_ptr<QWebEngineProfile> visitor::profile()
{
    if (!current) {
        const QPointer made(new QWebEngineProfile(QCoreApplication::instance()));
        prepare(*made);
        current = {made.get(), [made](QWebEngineProfile *) {
                       if (made) // the application has not ended
                           made->deleteLater();
                   }};
    }
    return current;
}

void visitor::setUp(std::function<void(QWebEngineProfile &)> given) { prepare = std::move(given); }

// Pages of the last visitor may still be open, and keep their profile; nobody else finds it again.
extern "C" Q_DECL_EXPORT void forgetVisitor() { current = nullptr; }
