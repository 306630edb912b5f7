#pragma once

#include "app/common/utils/ReadingProgram.h"

#include <QTemporaryDir>

/// A Word document on its way to PDF, through LibreOffice. It stops with its owner.
class WordConversion : public QObject
{
    Q_OBJECT

public:
    static bool isPossible();

    /// Where the PDF of a document is kept, among the caches, once it is whole.
    static QString pdfOf(const QString &document);

    WordConversion(const QString &document, QObject *owner);

signals:
    void finished(bool success);

private:
    void convertWithDots(const QString &paper);
    void convert(const QString &paper, const QString &kind, const std::function<void(bool success)> &done);
    void run(const QString &program, const QStringList &arguments, const std::function<void(bool success)> &done);
    void finish(bool success);

    QString document;
    QTemporaryDir folder;
    std::vector<std::unique_ptr<ReadingProgram>> programs; // one after the other
};
