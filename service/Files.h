#pragma once

#include "service/HttpServer.h"
#include "service/World.h"

namespace service {

/// Everything that is fetched by its address: pictures, pages, books, uploads, documents and lessons.
void serveFiles(HttpServer &server, World &world);

/// The page at "/" on which the person trying the service reads codes and sends pushes and tutoring messages.
void serveDesk(HttpServer &server, World &world);

}
