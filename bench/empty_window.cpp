// The least that a Qt program can show: bench_start measures the client against it.

#include <QApplication>
#include <QWidget>

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    QWidget window;
    window.resize(375, 667);
    window.show();
    return QApplication::exec();
}
