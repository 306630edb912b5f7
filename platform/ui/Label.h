#pragma once

#include "platform/ui/Theme.h"

#include <QLabel>
#include <QTextLayout>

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
};

/// A plain text that never spills over: what does not fit ends in "…". Tags in it are shown, not obeyed.
class Label : public QLabel
{
    Q_OBJECT

public:
    explicit Label(QWidget *parent = nullptr);
    Label(const QString &text, const TextStyle &style, QWidget *parent);

    void setStyle(const TextStyle &style);

    /// A text whose parts look different: a sum and its unit, a name and a state.
    void setRuns(const QList<TextRun> &runs);
    void setText(const QString &text) { setRuns({{.text = text}}); }

    /// The height that the text takes at a width.
    int heightForWidth(int width) const override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return {}; }

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    void paintShortened(QPainter &painter, QString rest, const QRectF &place) const;

    TextStyle style;
    QList<QTextLayout::FormatRange> formats;
};

/// The size of a text within a width; without a width, on one line.
QSizeF textSizeWithFont(const QString &text, const QFont &font, double width = 0);
