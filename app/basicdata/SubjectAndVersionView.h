#pragma once

#include "app/basicdata/ChooserView.h"

/// Asks for a subject and one of its textbook versions at once. It starts from the choice for famous-school papers.
class SubjectAndVersionView : public ChooserView
{
    Q_OBJECT

public:
    SubjectAndVersionView();

signals:
    void screenSubjectAndVersionWithSubject(const QString &subject, const QString &id, const QString &version);

private:
    QList<subjects::Entry> versions() const;

    subjects::Entry subject;
    QString version;
};
