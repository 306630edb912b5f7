#pragma once

#include <QJsonObject>

/// What a diagnosis says of the machine, the application, the last classroom and its user.
class BKReport
{
public:
    /// As things are now. It reads the user defaults, so it is for their thread.
    BKReport();

    /// JSON on one line.
    [[nodiscard]] QByteArray text(const QString &timeStr) const;

private:
    QJsonObject facts;
};
