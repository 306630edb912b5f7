#pragma once

#include "platform/ui/TextStyle.h"

#include <QTextLayout>

/// Runs of text broken into the lines of a width, to be measured, painted and pointed at. Places count from the
/// block's top left corner.
class TextBlock
{
public:
    static constexpr double endless = 1e6;

    /// It shows the lines that the style allows and the room holds, at least one.
    TextBlock(const QList<TextRun> &runs, const TextStyle &style, const QFont &font, QSizeF room);

    QSizeF size() const;

    /// When the text does not fit, the last line ends in "…".
    void paint(QPainter &painter, QPointF corner) const;

    /// Empty when no link is there.
    QString linkAt(QPointF at) const;

private:
    void breakLines();
    void paintLine(QPainter &painter, QPointF corner, const QTextLine &line) const;
    QList<TextRun> runsBetween(int from, int to) const;
    QList<TextRun> shortenedFrom(int start) const;

    QList<TextRun> runs;
    QList<int> starts; // of the runs in the layout's text, and its end
    TextStyle style;
    QSizeF room;
    QTextLayout layout;
    int shownLines = 0;
};
