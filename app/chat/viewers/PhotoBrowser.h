#pragma once

#include "platform/ui/screens/ViewController.h"

#include <QImage>
#include <QUrl>

#include <variant>

class PageView;

/// Pictures over the whole window, to page through, to look at closely, to copy and to save.
class PhotoBrowser : public ViewController
{
    Q_OBJECT

public:
    using Photo = std::variant<QImage, QUrl>;

    explicit PhotoBrowser(const QList<Photo> &photos);

    void viewDidLoad() override;

protected:
    void keyPressEvent(QKeyEvent *event) override;

private:
    QWidget *makePage(const Photo &photo);
    void offerActions();
    void save(const QImage &picture);

    const QList<Photo> photos;
    PageView *pages = nullptr;
};
