#pragma once

#include <QProcess>
#include <QTemporaryDir>
#include <QTimer>

/// A Word document on its way to PDF, through LibreOffice. It stops with its owner.
class WordConversion : public QObject
{
    Q_OBJECT

public:
    static bool isPossible();

    /// Where the PDF of a document is kept, among the caches, once it is whole.
    static QString pdfOf(const QString &document);

    WordConversion(const QString &document, QObject *owner);
    ~WordConversion() override;

signals:
    void finished(bool success);

private:
    void stop();
    void finish();

    QString document;
    QTemporaryDir folder;
    QProcess office;
    QTimer patience;
};
