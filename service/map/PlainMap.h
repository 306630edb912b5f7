#pragma once

#include "service/base/HttpServer.h"

namespace service {

/// A made-up town that covers the whole earth: its tiles at "/map/tiles/<zoom>/<x>/<y>.png", and the street and number
/// of a place at "/map/reverse?lat=…&lon=…".
void serveMap(HttpServer &server);

}
