#pragma once

#include <QDate>
#include <QTimer>

/// Tells whoever shows dates as they are seen from today that another day has come, also while the screen stays open.
class Today : public QObject
{
    Q_OBJECT

public:
    static Today &instance();

    /// Looks at the calendar, as it does by itself every minute: a machine sleeps, and a clock is set.
    void look();

signals:
    void changed();

private:
    Today();

    QDate date = QDate::currentDate();
    QTimer timer;
};
