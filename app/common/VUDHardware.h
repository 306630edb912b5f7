#pragma once

#include <QString>

/// The kinds of device that the service tells apart, by their model identifiers. A desktop counts as the simulator.
namespace VUDHardware {

/// This machine's identifier, as its kernel says it.
QString platform();

/// The number and the name of a model: 18 and "iPhone 6" for "iPhone7,2"; 0 for what is none of them.
int platformType(const QString &identifier = platform());
QString platformString(const QString &identifier = platform());

}
