// A paper of three pages from the tap to its first drawn page (aim: 300 ms, while the screen slides in), and the
// longest time for which the window stood still meanwhile (aim: 16 ms).

#include "bench/running.h"

#include "app/common/pdf/ZPDFReaderController.h"
#include "app/common/pdf/ZPDFView.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"
#include "platform/ui/scrolling/PageView.h"

#include <QApplication>
#include <QTemporaryDir>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    const QTemporaryDir folder;
    const QString paper = folder.filePath("paper.pdf");
    if (!QFile::copy(":/service/books/lunyu.pdf", paper))
        return 1;

    Window window;
    auto *stack = new NavigationController(new ViewController);
    window.setRoot(stack);
    window.show();
    runFor(500);
    std::vector<double> openings, frames;
    for (int turn = 0; turn < 21; ++turn) {
        openings.push_back(milliseconds([&] {
            auto *screen = new ZPDFReaderController("论语", paper);
            frames.push_back(milliseconds([&] { stack->push(screen, false); }));
            const auto *pages = screen->findChild<PageView *>();
            while (pages->pageCount() == 1 || screen->findChild<ZPDFView *>()->draw()) {
                frames.push_back(milliseconds([] { QCoreApplication::processEvents(); }));
                usleep(500);
            }
        }));
        stack->pop(false);
        runFor(300);
    }
    std::ranges::sort(openings);
    std::printf("opening a paper: %.0f ms, longest standstill %.1f ms\n", openings[openings.size() / 2],
                std::ranges::max(frames));
}
