#pragma once

#include "service/base/HttpServer.h"
#include "service/world/World.h"

namespace service {

/// The messaging service's REST interface, below the path of the application key, and the document that names its
/// servers. Accounts are the "username" and "pwd" of the people in service/content.
void serveMessaging(HttpServer &server, World &world);

}
