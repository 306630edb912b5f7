// A stroke that is being drawn on a page with 5,000 annotations, at 1280 x 720: each of its pieces until the view is
// painted, against QPainter drawing the same stroke over a ready picture of the page.

#include "bench/compare.h"
#include "classroom/base/LogWrapper.h"
#include "classroom/ui/documents/BKDocManager.h"
#include "platform/ui/screens/Window.h"
#include "tests/classroom/ui/slides/MovieBytes.h"

#include <QApplication>
#include <QPainter>
#include <QRandomGenerator>

using namespace movie;

namespace {

std::shared_ptr<BKAnnoFreePenEx> stroke(qint64 id, quint8 step, const QPolygonF &points)
{
    auto anno = std::make_shared<BKAnnoFreePenEx>();
    anno->annoID = id;
    anno->stepType = step;
    anno->points = points;
    anno->lineSize = 3;
    anno->lineColor = Qt::red;
    return anno;
}

// Handwriting: a few points apart, in no direction.
QPolygonF wander(QPointF from, int points)
{
    // The fixed seed gives the same handwriting in each run of the program. Being static, the
    // generator goes on from call to call, so the strokes differ from one another.
    static QRandomGenerator random(1);
    QPolygonF path;
    // The upper bound is exclusive, so a step is from -6 to 6 each way. The starting point itself
    // is not part of the path.
    while (path.size() < points)
        path << (from += QPointF(random.bounded(-6, 7), random.bounded(-6, 7)));
    return path;
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing);
    const Window window; // for the picture of the pencil
    constexpr int annotations = 5000, pieces = 100;

    BKDocView view;
    view.resize(1280, 720);
    QImage screen(view.size(), QImage::Format_RGB32);
    BKDocManager manager(&view);
    // One filled box over the whole page, at twenty units a pixel: 25600 x 14400 for 1280 x 720.
    const std::string slide =
        file({25600, 14400}, shape(1, {solid(0xc0d8ff)}, {box(0, 0, 25600, 14400)}) + place(1, 1));
    manager.docJoinConfirm(true);
    manager.docOpened(std::make_shared<BKDocument>(BKDocument{
        .docID = 1,
        .pages = {{1, std::make_shared<BKDocPage>(1, qint16(1280), qint16(720), QByteArray::fromStdString(slide))}}}));
    manager.goToDoc(1, 1, 0);
    qint64 id = 0;
    while (++id <= annotations)
        manager.receiveAnno(stroke(id, BKAnnoFreePenEx::Whole, wander(QPointF(id % 100 * 12.8, id / 100 * 14.4), 12)),
                            1, 1);
    std::printf("%-40s %8.2f ms\n", "the page with all its annotations", seconds([&] { view.render(&screen); }) * 1000);

    // A copy of its own, since later drawing goes to the screen picture and the reference needs
    // the page without the live stroke.
    const QImage page = screen.copy();
    const QPolygonF path = wander({640, 360}, pieces * 5);
    double slowest = 0;
    const auto ours = [&] {
        // Each run draws a new stroke. The loop above has left the id at 5001, so the first one
        // here is 5002 and none meets an older annotation.
        ++id;
        for (int piece = 0; piece < pieces; ++piece) {
            using enum BKAnnoFreePenEx::Step;
            // Piece 0 is First, 1 to 98 are Further and 99 is Last, with five points each.
            const quint8 step = piece == 0 ? First : piece < pieces - 1 ? Further : Last;
            // Receiving and painting are timed together, and the slowest piece of all runs is
            // kept, not that of one stroke.
            slowest = std::max(slowest, seconds([&] {
                                   manager.receiveAnno(stroke(id, step, path.mid(piece * 5, 5)), 1, 1);
                                   view.render(&screen);
                               }));
        }
    };
    compare("a live stroke of 100 pieces", ours, [&] {
        QPainter painter(&screen);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(QPen(Qt::red, 3, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
        // The reference also paints after each piece: the ready page and then the stroke so far,
        // with 5, 10 and at last 500 points.
        for (int piece = 1; piece <= pieces; ++piece) {
            painter.drawImage(0, 0, page);
            painter.drawPolyline(path.first(piece * 5));
        }
    });
    std::printf("%-40s %8.2f ms at most\n", "one of its pieces", slowest * 1000);
}
