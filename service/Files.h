#pragma once

#include "service/base/HttpServer.h"
#include "service/world/World.h"

namespace service {

/// Everything that is fetched by its address: pictures, pages, books, uploads, documents and lessons.
void serveFiles(HttpServer &server, World &world);

/// The page at World::deskPath on which the person trying the service reads codes and sends pushes and tutoring
/// messages.
void serveDesk(HttpServer &server, World &world);

}
