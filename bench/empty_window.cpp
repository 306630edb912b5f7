// The least that a Qt program can show: bench_start measures the application's window against it.

#include <QApplication>
#include <QTimer>
#include <QWidget>

int main(int argc, char **argv)
{
    struct Empty : QWidget {
        void paintEvent(QPaintEvent *) override { QTimer::singleShot(0, [] { _Exit(0); }); }
    };
    QApplication application(argc, argv);
    Empty window;
    window.resize(375, 667);
    window.show();
    return QApplication::exec();
}
