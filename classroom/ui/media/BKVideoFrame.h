#pragma once

#include "media/Picture.h"

/// A decoded picture of somebody's video: a value with its three planes.
using BKVideoFrame = media::Picture;
