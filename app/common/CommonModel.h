#pragma once

#include "app/common/modelBase.h"

/// A row of one of the older lists. Each kind of list fills a few of the fields and leaves the others empty.
class CommonModel : public modelBase<CommonModel>
{
public:
    static CommonModel initWithKnowledgeItem(const QVariantMap &item);
    static CommonModel initWithTeachItem(const QVariantMap &item);
    static CommonModel initWithHomeWorkItem(const QVariantMap &item);
    static CommonModel initWithVolumeItem(const QVariantMap &item);
    static CommonModel initWithQuestionItem(const QVariantMap &item);
    static CommonModel initWithHistoryItem(const QVariantMap &item);
    static CommonModel initWithHomeWorkAnswerItem(const QVariantMap &item);

    qint64 ID = 0;
    QString section, name, Subject;

    // A homework in the list
    qint64 paperID = 0, subject_id = 0, downLoadState = 0;
    QString homework_ID, homework_name, homework_teacher, homework_starttime, homework_endtime;
    QString homework_state, homework_submitStatus;

    // A volume of homework
    QString volumeTitle, volumeNotes;
    QVariantList volumeContents;

    // A question of a paper
    QString questionType, questionNotes, questionItem, displaySet, scoreDisplay;

    // A practice in the history
    qint64 historyID = 0, isOver = 0, quesTotal = 0, rightCount = 0;
    QString category, startTime, endTime;

    // A student's answer to a homework, and its correction
    qint64 homework_id = 0, student_id = 0, correct_status = 0, submit_status = 0, remind = 0, zongfen = 0;
    qint64 is_del = 0, who_correct = 0, panswer_id = 0, test_id = 0;
    QString homework_images, remark, score, submit_time, create_time, full_name;
    QString answer, answer_pic, answer_voi, judging_text, judging_pic, judging_voi, ch_score, set_score;
};
