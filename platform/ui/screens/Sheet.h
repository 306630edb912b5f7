#pragma once

#include <QVariantAnimation>
#include <QWidget>

#include <functional>

/// A panel that slides up over the window's bottom, on a dimmed ground. A tap beside it and the Escape key put it away.
class Sheet : public QWidget
{
    Q_OBJECT

public:
    explicit Sheet(int panelHeight);

    /// Where the sheet's views go.
    QWidget *panel() const { return content; }

    /// The sheet goes with its owner, as every overlay does.
    void open(QObject *owner);

    /// Slides out of the window and deletes itself.
    void leave(std::function<void()> done = {});

signals:
    void dismissed(); // by a tap beside the panel or the Escape key

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    void slide(double to, std::function<void()> done);
    void arrange();

    QWidget *content;
    int panelHeight;
    double out = 0; // how much of the panel is to be seen
    bool isLeaving = false;
    QVariantAnimation movement;
};
