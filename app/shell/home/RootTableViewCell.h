#pragma once

#include <QStringList>
#include <QTimer>
#include <QWidget>

class PageView;

/// A banner of pictures that turns by itself while it is seen; a swipe turns it too. It begins with the second one.
class RootTableViewCell : public QWidget
{
    Q_OBJECT

public:
    /// Pictures of our own go by their names, others by their web addresses.
    explicit RootTableViewCell(const QStringList &names, QWidget *parent = nullptr);

    int currentPage() const;

protected:
    void showEvent(QShowEvent *) override { timer.start(); }
    void hideEvent(QHideEvent *) override { timer.stop(); }

private:
    PageView *pages;
    QTimer timer;
};
