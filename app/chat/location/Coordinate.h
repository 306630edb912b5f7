#pragma once

/// A point on the earth, in degrees.
struct Coordinate {
    double latitude = 0;
    double longitude = 0;

    bool operator==(const Coordinate &) const = default;
};
