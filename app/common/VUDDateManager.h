#pragma once

#include <QDateTime>
#include <QObject>

/// The date that the student looks at.
class VUDDateManager : public QObject
{
    Q_OBJECT

public:
    static VUDDateManager &sharedManager()
    {
        static VUDDateManager manager;
        return manager;
    }

    QDateTime currentDate() const { return date; }

    void setCurrentDate(const QDateTime &newDate)
    {
        date = newDate;
        emit DateChanged(date);
    }

signals:
    void DateChanged(const QDateTime &date);

private:
    QDateTime date = QDateTime::currentDateTime();
};
