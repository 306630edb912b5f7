#pragma once

#include <QString>

/// Modules hold the code that stands on large libraries, a browser or video codecs. Linked to the program, those would
/// be loaded at every start, before the first screen. tovani_module() in cmake/rooms.cmake makes one of a folder.
namespace modules {

void *address(const char *module, const char *name);

/// An extern "C" function of a module, which is loaded for good; null, with a line in the log, when it cannot be.
template <typename Function>
Function *function(const char *module, const char *name)
{
    return reinterpret_cast<Function *>(address(module, name));
}

/// Where another program of ours is: beside this one, and one folder above the tests and benchmarks.
QString program(const QString &name);

}
