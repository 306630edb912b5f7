#pragma once

#include "app/basicdata/ChooserView.h"

/// Asks for a section, called grade here, and then for one of its subjects. Only confirming closes it, unless there is
/// nothing to confirm. Subjects without instant tutoring cannot be picked.
class ScreenSubjectAndGradeView : public ChooserView
{
    Q_OBJECT

public:
    /// The choice before, such as "初中语文"; empty when there was none.
    explicit ScreenSubjectAndGradeView(const QString &previous = {});

signals:
    /// "初中", "语文"
    void confirmed(const QString &grade, const QString &subject);

private:
    void chooseGrade(const QString &chosen);

    QString grade;
    QMap<QString, QString> picks; // each grade keeps its own subject
    ChoiceGrid *subjectGrid;
    Button *confirmBtn;
};
