#pragma once

#include <QPdfPageRenderer>
#include <QTimer>
#include <QWidget>

/// One page of a document, drawn as large as the view allows. The renderer works beside the window's thread.
class ZPDFView : public QWidget
{
    Q_OBJECT

public:
    /// Pages count from 0.
    ZPDFView(QPdfPageRenderer &renderer, int pageNO);

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRect paper() const;

    QPdfPageRenderer &renderer;
    int pageNO;
    QTimer drawing; // waits until the view has its size
    quint64 request = 0;
    QImage page;
};
