#pragma once

#include <QObject>
#include <QRect>

#include <functional>

/// Keeps one view at the frame that place() was given, for as long as the view lives.
class Placement : public QObject
{
    Q_OBJECT

public:
    static Placement &of(QWidget *view);
    ~Placement() override;

    void follow(std::function<QRect()> frame);

    /// The window has another size: every placed view gets its frame anew, in the order in which they were placed.
    static void updateAll();

    bool eventFilter(QObject *parent, QEvent *event) override;

private:
    explicit Placement(QWidget *view);
    void update();

    QWidget *view;
    quint64 number;
    std::function<QRect()> frame;
};
