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
    void finish(bool success);

    QString document;
    std::shared_ptr<QTemporaryDir> folder;                // shared with what still works in it
    std::vector<std::unique_ptr<ReadingProgram>> offices; // one after the other
};
