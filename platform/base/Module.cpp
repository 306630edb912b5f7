#include "platform/base/Module.h"

#include <QCoreApplication>
#include <QDir>

#include <dlfcn.h>

void *modules::address(const char *module, const char *name)
{
    void *library = dlopen(("lib" + QByteArray(module) + ".so").constData(), RTLD_NOW);
    void *found = library ? dlsym(library, name) : nullptr;
    if (!found)
        qWarning("The module %s cannot be loaded: %s", module, dlerror());
    return found;
}

QString modules::program(const QString &name)
{
    const QDir own(QCoreApplication::applicationDirPath());
    return own.filePath(own.exists(name) ? name : "../" + name);
}
