#pragma once

#include <cstdint>

/// What the program that draws a page prints before it begins; the rows of the picture follow, four bytes a point.
struct Sheet {
    std::int32_t pageCount = 0;
    std::int32_t width = 0, height = 0;
};
