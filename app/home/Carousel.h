#pragma once

#include <QStringList>
#include <QTimer>
#include <QWidget>

#include <functional>

class PageDots;
class PageView;
class PictureView;

/// Pictures side by side that turn by themselves while they are seen; a swipe turns them too.
class Carousel : public QWidget
{
    Q_OBJECT

public:
    int currentPage() const;

protected:
    explicit Carousel(QWidget *parent);

    void showPictures(int count, int first, std::function<void(int page, PictureView &view)> fill);

    void showEvent(QShowEvent *) override { timer.start(); }
    void hideEvent(QHideEvent *) override { timer.stop(); }

private:
    PageView *pages;
    PageDots *dots;
    QTimer timer;
};

/// A banner of pictures from the web. It begins with the second one.
class RootTableViewCell : public Carousel
{
public:
    explicit RootTableViewCell(QWidget *parent = nullptr) : Carousel(parent) {}
    void configUIWithArray(const QStringList &addresses);
};

/// A banner of pictures of our own.
class CFIndexCollectionViewCell : public Carousel
{
public:
    explicit CFIndexCollectionViewCell(QWidget *parent = nullptr) : Carousel(parent) {}
    void configUIWithArray(const QStringList &names);
};
