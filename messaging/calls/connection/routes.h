#pragma once

#include "messaging/calls/description/CallPath.h"
#include "messaging/calls/sockets/MediaLink.h"

/// From where to where the voice and the video of a call go. Nothing when the path has no pair for them.
std::optional<MediaRoute> voiceRoute(const CallPath &path);
std::optional<MediaRoute> videoRoute(const CallPath &path);
