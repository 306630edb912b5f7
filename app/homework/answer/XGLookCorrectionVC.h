#pragma once

#include "app/homework/question/XGQuestionModel.h"
#include "platform/ui/screens/ViewController.h"

/// What a teacher made of a homework. The questions hold the student's answers and what was said to each.
struct Correction {
    QString homeworkTitle;
    QString submitDate;
    QString studentRemark; // the teacher's, on the whole
    QString zf;            // the full score
    QString df;            // the student's
    std::vector<XGQuestionModel> quesArray;
};

/// Shows a corrected homework.
class XGLookCorrectionVC : public ViewController
{
    Q_OBJECT

public:
    explicit XGLookCorrectionVC(Correction correction);

    void viewDidLoad() override;

private:
    Correction correction;
};
