#include "app/common/pdf/ZPDFView.h"

#include "app/common/pdf/Sheet.h"
#include "app/common/views/XGNoDataView.h"
#include "platform/base/Module.h"
#include "platform/base/Texts.h"
#include "platform/ui/Theme.h"
#include "platform/ui/controls/Spinner.h"
#include "platform/ui/screens/Layout.h"

#include <QPainter>

using namespace std::chrono_literals;

namespace {

constexpr int untilSettled = 100;    // milliseconds without a change while the student zooms
constexpr int untilNoticed = 300;    // after so many it is said that something is under way
constexpr auto longestDrawing = 60s; // an honest scan that is heavy takes 8, and far longer on an old machine
constexpr int spinnerSide = 30;

}

ZPDFView::ZPDFView(const QString &fileName, int pageNO)
    : fileName(fileName), pageNO(pageNO), spinner(new Spinner(theme::faint, this))
{
    settling.setSingleShot(true);
    settling.callOnTimeout(this, &ZPDFView::changed);
    spinner->hide();
    place(spinner, [this] {
        return QRect((width() - spinnerSide) / 2, (height() - spinnerSide) / 2, spinnerSide, spinnerSide);
    });
    QTimer::singleShot(untilNoticed, spinner, &QWidget::show);
}

bool ZPDFView::draw()
{
    const QSize wanted = size() * devicePixelRatioF();
    if (wanted != room && !wanted.isEmpty() && !hasFailed) {
        room = wanted;
        coming = {};
        const QStringList arguments{fileName, QString::number(pageNO), QString::number(room.width()),
                                    QString::number(room.height())};
        program = std::make_unique<ReadingProgram>(modules::program("tovani-page"), arguments, longestDrawing);
        connect(program.get(), &QProcess::readyRead, this, &ZPDFView::take);
        connect(program.get(), &ReadingProgram::ended, this, &ZPDFView::finish);
    }
    return program != nullptr;
}

void ZPDFView::pause()
{
    if (std::exchange(program, nullptr))
        room = {};
}

void ZPDFView::take()
{
    if (coming.isNull()) {
        Sheet sheet;
        if (program->bytesAvailable() < qint64(sizeof sheet))
            return;
        program->read(reinterpret_cast<char *>(&sheet), sizeof sheet);
        coming = QImage(QSize(sheet.width, sheet.height).boundedTo(room), QImage::Format_RGB32);
        taken = 0;
        emit counted(sheet.pageCount);
    }
    taken += program->read(reinterpret_cast<char *>(coming.bits()) + taken, coming.sizeInBytes() - taken);
}

void ZPDFView::finish(bool isWhole)
{
    program.release()->deleteLater();
    delete spinner;
    if (isWhole && !coming.isNull() && taken == coming.sizeInBytes()) {
        page = std::exchange(coming, {});
        update();
    } else if (page.isNull()) {
        hasFailed = true;
        (new XGNoDataView("nodata_document", text("document.pageUnreadable")))->cover(this);
        emit failed();
    }
    settling.start(0);
}

// Where the picture's points are the screen's, once it is as large as the view allows.
QRectF ZPDFView::paper() const
{
    const double ratio = devicePixelRatioF();
    QRect place({}, page.size().scaled(size() * ratio, Qt::KeepAspectRatio));
    place.moveCenter(QRect({}, size() * ratio).center());
    return {QPointF(place.topLeft()) / ratio, QSizeF(place.size()) / ratio};
}

void ZPDFView::resizeEvent(QResizeEvent *) { settling.start(page.isNull() && !program ? 0 : untilSettled); }

void ZPDFView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setRenderHint(QPainter::SmoothPixmapTransform);
    painter.drawImage(paper(), page);
}
