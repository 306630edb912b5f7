#include "app/homework/answer/XGHomeworkScrollVC.h"

XGHomeworkScrollVC::XGHomeworkScrollVC(const QString &homework, const QString &subject,
                                       std::vector<XGQuestionModel> questions)
    : homeworkID(homework), subjectID(subject), quesArray(std::move(questions))
{
}

void XGHomeworkScrollVC::viewDidLoad() {}
