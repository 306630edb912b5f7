// Cold start to the first painted screen: a window with three tabs against an empty Qt Widgets window.

#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/NavigationController.h"
#include "platform/ui/TabBarController.h"
#include "platform/ui/Window.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QProcess>
#include <QTimer>

#include <algorithm>
#include <cstdio>

namespace {

class Home : public ViewController
{
public:
    void viewDidLoad() override
    {
        setTitle("首页");
        place(new Label("练与测", {.alignment = Qt::AlignCenter}, this), {0, 100, 320, 40});
    }

    void paintEvent(QPaintEvent *) override { QTimer::singleShot(0, [] { _Exit(0); }); }
};

int showTabs(int argc, char **argv)
{
    QApplication application(argc, argv);
    Window window;
    auto *tabs = new TabBarController;
    tabs->setTabs({{new NavigationController(new Home), "tb_index", "tb_index_pressed"},
                   {new NavigationController(new Home), "tb_message", "tb_message_pressed"},
                   {new NavigationController(new Home), "tb_user", "tb_user_pressed"}});
    window.setRoot(tabs);
    window.show();
    return QApplication::exec();
}

double run(const QString &program, const QStringList &arguments)
{
    QElapsedTimer clock;
    clock.start();
    QProcess::execute(program, arguments);
    return double(clock.nsecsElapsed()) / 1e6;
}

double median(std::vector<double> times)
{
    std::nth_element(times.begin(), times.begin() + times.size() / 2, times.end());
    return times[times.size() / 2];
}

}

int main(int argc, char **argv)
{
    if (argc > 1)
        return showTabs(argc, argv);
    QCoreApplication application(argc, argv);
    const QString empty = QCoreApplication::applicationDirPath() + "/bench_empty_window";
    std::vector<double> bare;
    std::vector<double> ours;
    for (int round = 0; round < 31; ++round) {
        bare.push_back(run(empty, {}));
        ours.push_back(run(QCoreApplication::applicationFilePath(), {"tabs"}));
    }
    printf("empty Qt Widgets window %.0f ms, window with tabs %.0f ms: %.2f x (aim: 2 x)\n", median(bare), median(ours),
           median(ours) / median(bare));
}
