#pragma once

#include "app/basicdata/ChooserView.h"

/// Asks for one subject of the student's section.
class ScreenSubjectView : public ChooserView
{
    Q_OBJECT

public:
    /// For a tab of a paper list, with the subject that is remembered for it.
    ScreenSubjectView(subjects::Papers whereFrom, subjects::PaperTab object);
    ScreenSubjectView(const QList<subjects::Entry> &dataSource, const QString &selectedSujectStr);

signals:
    void screenSubjectWithSubject(const QString &subject, const QString &id);
};
