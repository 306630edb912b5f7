#pragma once

#include <QList>
#include <QString>

/// One page of a listing that the service hands out piece by piece.
template <typename Item>
struct CPCursorResult {
    QList<Item> list = {};
    /// Asks for the next page; empty on the last.
    QString cursor = {};
};
