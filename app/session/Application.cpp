#include "app/session/Application.h"

#include <QtGlobal>

namespace {

Application *current = nullptr;

}

Application::Application() { current = this; }

Application::~Application()
{
    if (current == this)
        current = nullptr;
}

Application &Application::instance()
{
    Q_ASSERT(current);
    return *current;
}
