/*
 * Fills rows for several kinds of list from the maps that describe them. Each method is a table
 * that pairs a key with a pointer to the member that takes its value, and parsed() from the base
 * makes the row out of map and table. The same key can lead to different fields in different
 * tables, so a row must be read by the fields of its own kind.
 */
#include "app/common/CommonModel.h"

using Model = CommonModel;

Model Model::initWithKnowledgeItem(const QVariantMap &item)
{
    // The subject's text goes into name, where a teach item has its text too, and not into the
    // field Subject.
    return parsed(item, {{"ID", &Model::ID}, {"Subject", &Model::name}});
}

Model Model::initWithTeachItem(const QVariantMap &item)
{
    return parsed(item, {{"id", &Model::ID}, {"displayName", &Model::name}});
}

// Here "id" is the homework's own and "homework_id" that of its paper.
Model Model::initWithHomeWorkItem(const QVariantMap &item)
{
    // homework_ID is text while paperID is a number. The time of submission lands in
    // homework_endtime, and both states are kept as text, unlike in an answer.
    return parsed(item,
                  {{"id", &Model::homework_ID},
                   {"homework_id", &Model::paperID},
                   {"homework_name", &Model::homework_name},
                   {"homework_time", &Model::homework_starttime},
                   {"submit_time", &Model::homework_endtime},
                   {"teachname", &Model::homework_teacher},
                   {"correct_status", &Model::homework_state},
                   {"submit_status", &Model::homework_submitStatus},
                   {"subject_id", &Model::subject_id}});
}

Model Model::initWithVolumeItem(const QVariantMap &item)
{
    // The fields don't follow the keys: the title comes from "homework_id", the notes from the
    // time, and "homework_name" fills a list.
    return parsed(item,
                  {{"homework_id", &Model::volumeTitle},
                   {"homework_time", &Model::volumeNotes},
                   {"homework_name", &Model::volumeContents}});
}

Model Model::initWithQuestionItem(const QVariantMap &item)
{
    // The capital in "question_Notes" belongs to the key.
    return parsed(item,
                  {{"question_type", &Model::questionType},
                   {"question_Notes", &Model::questionNotes},
                   {"question_item", &Model::questionItem},
                   {"display_set", &Model::displaySet},
                   {"score_display", &Model::scoreDisplay}});
}

Model Model::initWithHistoryItem(const QVariantMap &item)
{
    // isOver is a number here and not a bool, as are both counts.
    return parsed(item,
                  {{"id", &Model::historyID},
                   {"category", &Model::category},
                   {"startTime", &Model::startTime},
                   {"endTime", &Model::endTime},
                   {"is_over", &Model::isOver},
                   {"quesTotal", &Model::quesTotal},
                   {"rightCount", &Model::rightCount}});
}

Model Model::initWithHomeWorkAnswerItem(const QVariantMap &item)
{
    // This homework_id is a number and another field than homework_ID of the homework list. The
    // score is text, while "zf" goes into the number zongfen.
    return parsed(item,
                  {{"id", &Model::ID},
                   {"homework_id", &Model::homework_id},
                   {"student_id", &Model::student_id},
                   {"correct_status", &Model::correct_status},
                   {"submit_status", &Model::submit_status},
                   {"submit_time", &Model::submit_time},
                   {"homework_images", &Model::homework_images},
                   {"remark", &Model::remark},
                   {"remind", &Model::remind},
                   {"score", &Model::score},
                   {"zf", &Model::zongfen}});
}
