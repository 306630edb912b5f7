#include "platform/web/Visitor.h"

#include <QCoreApplication>
#include <QWebEngineProfile>

namespace {

std::function<void(QWebEngineProfile &)> prepare;
QWebEngineProfile *current = nullptr;

}

QWebEngineProfile *visitor::profile()
{
    if (!current) {
        current = new QWebEngineProfile(QCoreApplication::instance());
        prepare(*current);
    }
    return current;
}

void visitor::setUp(std::function<void(QWebEngineProfile &)> given) { prepare = std::move(given); }

// Pages of the last visitor may still be open, so their profile stays as long as the program; nobody finds it again.
extern "C" Q_DECL_EXPORT void forgetVisitor() { current = nullptr; }
