#include "platform/base/Module.h"

#include <QByteArray>

#include <dlfcn.h>

void *modules::address(const char *module, const char *name)
{
    void *library = dlopen(("lib" + QByteArray(module) + ".so").constData(), RTLD_NOW);
    void *found = library ? dlsym(library, name) : nullptr;
    if (!found)
        qWarning("The module %s cannot be loaded: %s", module, dlerror());
    return found;
}
