#pragma once

#include <QProcess>
#include <QTimer>

#include <chrono>

/// A program that reads what a stranger may have made. It has bounded time and memory, and ends with this object, also
/// when the client is killed; so do the programs that it starts. What it prints is read as that of any process.
class ReadingProgram : public QProcess
{
    Q_OBJECT

public:
    ReadingProgram(const QString &program, const QStringList &arguments, std::chrono::seconds patience);
    ~ReadingProgram() override;

signals:
    /// Without success it was missing, has failed, or was ended for what it took.
    void ended(bool success);

private:
    void stop();

    QTimer patience{this};
};
