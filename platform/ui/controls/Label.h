#pragma once

#include "platform/ui/TextStyle.h"

#include <QLabel>

class TextBlock;

/// A plain text that never spills over: what does not fit ends in "…". Tags in it are shown, not obeyed.
/// A tap on a link is reported by linkActivated(); any other goes to the view around the label.
class Label : public QLabel
{
    Q_OBJECT

public:
    explicit Label(QWidget *parent = nullptr);
    Label(const QString &text, const TextStyle &style, QWidget *parent);

    void setStyle(const TextStyle &style);

    /// A text whose parts look different: a sum and its unit, a message with faces and links in it.
    void setRuns(const QList<TextRun> &runs);
    void setText(const QString &text) { setRuns({{.text = text}}); }
    void clear() { setRuns({}); }

    /// The height that the text takes at a width.
    int heightForWidth(int width) const override;
    QSize sizeHint() const override;
    QSize minimumSizeHint() const override { return {}; }

protected:
    void paintEvent(QPaintEvent *event) override;
    void mousePressEvent(QMouseEvent *event) override;
    void mouseReleaseEvent(QMouseEvent *event) override;

private:
    TextBlock block() const;
    QPointF cornerOf(const TextBlock &block) const;
    QString linkAt(QPointF at) const;

    TextStyle style;
    QList<TextRun> runs;
    QString pressedLink;
};

/// The size of a whole text within a width, without a label; without a width, no line is broken.
QSizeF textSize(const QList<TextRun> &runs, const TextStyle &style, double width = 0);
QSizeF textSizeWithFont(const QString &text, const QFont &font, double width = 0);
