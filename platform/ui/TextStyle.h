#pragma once

#include "platform/ui/Theme.h"

/// How a text is set. Calls name only what differs: {.size = theme::detail, .colour = theme::faint}.
struct TextStyle {
    int size = theme::body;
    QColor colour = theme::title;
    Qt::Alignment alignment = Qt::AlignLeft | Qt::AlignVCenter;
    bool bold = false;
    int lines = 1; // 0 means as many as fit
};

/// A stretch of a text that is set in its own way; what it leaves out is as in the rest.
struct TextRun {
    QString text = {};
    QColor colour = {};
    int size = 0;
    bool bold = false;
    QString picture = {}; // by its name; it stands in the line in the text's place, as a square of the run's size
    QString link = {};    // the run is underlined, and a tap on it reports this
};
