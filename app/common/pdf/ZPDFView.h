#pragma once

#include "app/common/utils/ReadingProgram.h"

#include <QImage>
#include <QPointer>
#include <QTimer>
#include <QWidget>

/// One page of a document, drawn as large as the view allows, by a program that ends with the view. Until that is done
/// the last picture is shown, and when it takes too long, words.
class ZPDFView : public QWidget
{
    Q_OBJECT

public:
    /// Pages count from 0.
    ZPDFView(const QString &fileName, int pageNO);

    /// Begins to draw the page when it is not shown as large as it could be; false when nothing is left to do.
    bool draw();
    /// Leaves it for later.
    void pause();

signals:
    /// As soon as the document is read.
    void counted(int pages);
    /// There is nothing to show but words.
    void failed();
    /// There may be something to draw, here or elsewhere.
    void changed();

protected:
    void resizeEvent(QResizeEvent *event) override;
    void paintEvent(QPaintEvent *event) override;

private:
    QRectF paper() const;
    void take();
    void finish(bool isWhole);

    QString fileName;
    int pageNO;
    QTimer settling; // waits until the view has its size
    QImage page;
    bool hasFailed = false;
    QPointer<QWidget> spinner;

    std::unique_ptr<ReadingProgram> program;
    QSize room; // that the program was given
    QImage coming;
    qint64 taken = 0; // bytes of it
};
