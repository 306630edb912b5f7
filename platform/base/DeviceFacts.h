#pragma once

#include <QString>

/// What the application tells the service about the machine that it runs on.
namespace device {

QString modelName();
QString systemName();
QString systemVersion();

/// An identifier of this installation, made once and kept.
QString identifier();

/// The network interface of the default route; empty when there is none.
QString defaultInterface();

/// That interface's IPv4 address, dotted; empty when there is none.
QString networkAddress();

/// That interface's hardware address as 12 upper-case hexadecimal digits; empty when there is none.
QString hardwareAddress();

}
