#include "app/net/XGAsyncRequestManager.h"

#include "app/common/TextForm.h"

namespace {

QVariantMap inTheNameOf(const QString &token, QVariantMap fields)
{
    if (!token.isEmpty())
        fields["token"] = token;
    return fields;
}

}

// Questions to teachers

void XGAsyncRequestManager::s_GetAllSubjectsWithgrade_id(qint64 grade_id, qint64 subject_id, const Completion &done)
{
    post("/setting/ask_set/grade_subject_sets", {{"grade_id", grade_id}, {"subject_id", subject_id}}, done);
}

void XGAsyncRequestManager::s_AddAskContentWithcontent(const QString &content, const QString &pic,
                                                       const QString &grade_id, const QString &subject_id,
                                                       const QString &integration, const Completion &done)
{
    post("/user/ask/add",
         {{"content", content},
          {"pic", pic},
          {"grade_id", grade_id},
          {"subject_id", subject_id},
          {"integration", integration}},
         done);
}

void XGAsyncRequestManager::s_AddAskContentWithcontent(const QString &content, const QString &grade_id,
                                                       const QString &subject_id, const QString &integration,
                                                       const Completion &done)
{
    post("/user/ask/add",
         {{"content", content}, {"grade_id", grade_id}, {"subject_id", subject_id}, {"integration", integration}},
         done);
}

void XGAsyncRequestManager::getProblemListWithPage(qint64 page, qint64 size, const Completion &done)
{
    post("/user/ask/get_list_s", {{"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::getProblemDetailWithID(qint64 id, qint64 page, qint64 size, const Completion &done)
{
    post("/user/ask/get_detail", {{"id", id}, {"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::problemDelWithID(qint64 id, const Completion &done)
{
    post("/user/ask/remove", {{"id", id}}, done);
}

void XGAsyncRequestManager::adoptAnwserWithask_id(const QString &ask_id, const QString &answer_id,
                                                  const QString &teacher_id, const QString &integration,
                                                  const Completion &done)
{
    post("/user/answer/adopt",
         {{"ask_id", ask_id}, {"answer_id", answer_id}, {"teacher_id", teacher_id}, {"integration", integration}},
         done);
}

// Instant response and tutoring

void XGAsyncRequestManager::sendImageToTeacherWithSubject(const QString &subject_id, const QString &grade_id,
                                                          const QString &imgURL, const QString &type,
                                                          const Completion &done)
{
    // Who asks tells of a failure: a teacher may come without a reply.
    postQuietly("/tutoringrpk/tutoring/imgtoteacher",
                {{"subject_id", subject_id}, {"grade_id", grade_id}, {"url", imgURL}, {"type", integerForm(type)}},
                done);
}

void XGAsyncRequestManager::stopFindTeacherWithQuestionID(const QString &question_id, const Completion &done,
                                                          const QString &token)
{
    post("/tutoringrpk/tutoring/stopFindTeacher", inTheNameOf(token, {{"question_id", question_id}}), done);
}

void XGAsyncRequestManager::showBillingInfoWithroom_id(const QString &room_id, const Completion &done,
                                                       const QString &token)
{
    // Who asks tells of a failure: the bill may come without a reply.
    await(sendForm(urlPHPString("/tutoring/billing/tutorBriskoBilling"),
                   urlParameters(inTheNameOf(token, {{"room_id", room_id}}))),
          done);
}

// Live rooms and micro-lectures

void XGAsyncRequestManager::getLivePlayListWithState(const QString &state, const QString &area_id, qint64 page,
                                                     qint64 size, const Completion &done)
{
    post("/weike/weike/getDirectRoomList", {{"type", state}, {"area_id", area_id}, {"page", page}, {"size", size}},
         done);
}

void XGAsyncRequestManager::getLivePlayListWithStateAndSubject(const QString &state, const QString &subject_id,
                                                               qint64 page, qint64 size, const Completion &done)
{
    post("/weike/weike/getDirectRoomList",
         {{"type", state}, {"subject_id", subject_id}, {"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::userInRoomWithID(const QString &id, const QString &userID, const Completion &done)
{
    post("/weike/weike/comInDirectRoom", {{"id", id}, {"view_uid", userID}}, done);
}

void XGAsyncRequestManager::userOutRoomWithID(const QString &id, const QString &userID, const Completion &done)
{
    post("/weike/weike/comOutDirectRoom", {{"id", id}, {"view_uid", userID}}, done);
}

void XGAsyncRequestManager::getWeikeAllAreaListWithCompleteBlock(const Completion &done)
{
    post("/weike/weike/getAreaList", {}, done);
}

void XGAsyncRequestManager::getWeikeAllSubjectListWithCompleteBlock(const Completion &done)
{
    getWeikeAllAreaListWithCompleteBlock(done); // the service has one list for both filters
}

void XGAsyncRequestManager::shareWithSharePaperId(const QString &id, const Completion &done)
{
    get("/paper/paper/getWkUrlv2", {{"id", id}}, done);
}
