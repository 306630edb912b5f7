#include "app/net/Question.h"
#include "app/net/XGAsyncRequestManager.h"

namespace {

// The question bank knows senior mathematics only as that of the science classes.
QString paperSubject(const QString &subject) { return subject == "高中数学" ? "高中数学理" : subject; }

}

// Subjects, trees and practice sets

void XGAsyncRequestManager::getPaperScreenSubjectCompleteBlock(const Completion &done)
{
    sendGETMethod(urlPHPString("/question/question/getSubjectList"), {}, done);
}

void XGAsyncRequestManager::getAllSubjectListWithCompleteBlock(const Completion &done)
{
    post("/question/question/getSubjectList", {}, done);
}

void XGAsyncRequestManager::getCategoryByID(const QString &displayName, const Completion &done)
{
    get("/question/question/getKnowledgeTreeList", {{"displayName", displayName}, {"is_mobile", 1}, {"callback", ""}},
        done);
}

void XGAsyncRequestManager::getCategoryByChaptersWith(qint64 id, const Completion &done)
{
    get("/question/question/getTeachTreeNew", {{"id", id}}, done);
}

void XGAsyncRequestManager::questionIsExitWithQuesID(qint64 quesID, const Completion &done)
{
    get("/question/question/IsSaveQuestion", {{"QuesId", quesID}}, done);
}

void XGAsyncRequestManager::getRandomQuetionsWithKey(const QString &key, const QString &subjectName,
                                                     const QString &type, const QString &difficulty, qint64 count,
                                                     const Completion &done)
{
    post("/question/question/getRandQuesListByKey",
         {{"name", key}, {"subject_name", subjectName}, {"type", type}, {"difficulty", difficulty}, {"limit", count}},
         done);
}

void XGAsyncRequestManager::getRandomQuetionsWithTeach(const QString &teach, const QString &subjectName,
                                                       const QString &type, const QString &difficulty, qint64 count,
                                                       const Completion &done)
{
    post("/question/question/getRandQuesListByTeach",
         {{"name", teach}, {"subject_name", subjectName}, {"type", type}, {"difficulty", difficulty}, {"limit", count}},
         done);
}

void XGAsyncRequestManager::getRandomQuetionsWithTreeID(qint64 id, const QString &categoryName,
                                                        const QString &subjectName, const QString &categoryType,
                                                        const QString &order_type, const QString &is_zhen,
                                                        const Completion &done)
{
    post("/question/question/getPadQuestionList",
         {{"id", id},
          {"name", categoryName},
          {"subject_name", subjectName},
          {"class", categoryType},
          {"order_type", order_type},
          {"is_zhen", is_zhen}},
         done);
}

// Practice answers and history

void XGAsyncRequestManager::submitPracticeWithCategory(const QString &category, qint64 subjectID,
                                                       const QString &ExamData, const Completion &done)
{
    post("/question/question/doPadQuestion",
         {{"category", category}, {"subject_id", subjectID}, {"questions", ExamData}}, done);
}

void XGAsyncRequestManager::addPracticeHistoryWithCategory(const QString &category, qint64 subjectID, qint64 isOver,
                                                           const QString &endTime, const QString &startTime,
                                                           const QString &ExamData, const Completion &done)
{
    post("/question/question/addPracticeHistory",
         {{"category", category},
          {"subject_id", subjectID},
          {"is_over", isOver},
          {"endTime", endTime},
          {"startTime", startTime},
          {"questions", ExamData}},
         done);
}

void XGAsyncRequestManager::updatePracticeHistoryWithHistoryID(qint64 id, const QString &category, qint64 subjectID,
                                                               qint64 isOver, const QString &endTime,
                                                               const QString &startTime, const QString &ExamData,
                                                               const Completion &done)
{
    post("/question/question/updatePracticeHistory",
         {{"id", id},
          {"category", category},
          {"subject_id", subjectID},
          {"is_over", isOver},
          {"endTime", endTime},
          {"startTime", startTime},
          {"questions", ExamData}},
         done);
}

void XGAsyncRequestManager::historyListWithPage(qint64 page, qint64 size, qint64 subjectID, const Completion &done)
{
    post("/question/question/getPracticeHistoryList", {{"Page", page}, {"Size", size}, {"subject_id", subjectID}},
         done);
}

void XGAsyncRequestManager::historyDetailHistoryID(qint64 id, const Completion &done)
{
    get("/optimize/optimize/getHistoryDetail", {{"id", id}}, done);
}

// Papers: the question bank's lists go without the common fields

void XGAsyncRequestManager::getPaperListWithPage(qint64 page, qint64 size, const QVariantMap &Screening,
                                                 const Completion &done)
{
    QVariantMap fields{{"size", size}, {"page", page}};
    const auto filter = [&](const QString &name, const QString &value) {
        if (!value.isEmpty())
            fields.insert(name, value);
    };
    filter("subject", paperSubject(Screening["subject"].toString()));
    filter("area", Screening["area"].toString());
    filter("year", Screening["year"].toString());
    filter("source", Screening["paper_kind"].toString());
    sendGETMethod(urlPHPString("/question/question/getPapersList"), fields, done);
}

void XGAsyncRequestManager::getTeacherPaperWithNode_str(const QString &node_str, const QString &section,
                                                        const QString &grade_id, const QString &subjectName,
                                                        qint64 page, qint64 size, const Completion &done)
{
    sendGETMethod(urlPHPString("/paper/paper/teacherPapersList"),
                  {{"node_str", node_str},
                   {"section", section},
                   {"grade_id", grade_id},
                   {"subjectName", subjectName},
                   {"page", page},
                   {"size", size}},
                  done);
}

void XGAsyncRequestManager::getPaperListBySection(const QString &section, const QString &subject_name,
                                                  const Completion &done)
{
    sendGETMethod(urlPHPString("/paper/paper/paperListBySection"),
                  {{"section", section}, {"subject_name", paperSubject(subject_name)}}, done);
}

void XGAsyncRequestManager::getPaperListenListWithSubjectName(const QString &subjectName, qint64 page, qint64 size,
                                                              const Completion &done)
{
    sendGETMethod(urlPHPString("/question/question/getListenPaper"),
                  {{"subjectName", subjectName}, {"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::getTeacherPaperDetailByPaperID(const QString &id, const Completion &done)
{
    post("/paper/paper/getPapersDetailNew", {{"id", id}}, done);
}

void XGAsyncRequestManager::getiPadPaperQuestionsWithKey(const QString &, const QString &values, const Completion &done)
{
    get("/question/question/getPadQuestionLists", {{"str", values}}, done);
}

void XGAsyncRequestManager::getPaperQuestionsWithKey(const QString &, const QString &values, const Completion &done)
{
    get("/question/question/getQuestionLists", {{"str", values}}, done);
}

void XGAsyncRequestManager::getFamousReadListCompleteBlock(const Completion &done)
{
    post("/paper/paper/famousbookList", {}, done);
}

// The collection and the wrong-question book

void XGAsyncRequestManager::addPadCollectionWithSujectID(qint64 subjectID, const QString &quesID,
                                                         const QString &origKeyID, const QString &origKeyCascadeID,
                                                         const QString &type, const Completion &done)
{
    change("/question/question/padCollectionQuestion",
           {{"subject_id", subjectID},
            {"quesID", quesID},
            {"origKeyID", origKeyID},
            {"origKeyCascadeID", origKeyCascadeID},
            {"type", type}},
           done);
}

void XGAsyncRequestManager::cancelPadCollectionWithQuesID(const QString &quesID, const Completion &done)
{
    const auto isGone = [](const Reply &reply) {
        return reply.isAccepted() && QStringList{"false", "0"}.contains(reply.results().toString());
    };
    change("/question/question/padCancelCollectionQuestion", {{"quesID", quesID}},
           {.path = "/question/question/IsSaveQuestion",
            .own = {{"QuesId", quesID}},
            .isYes = isGone,
            .isGet = true,
            .isState = true},
           done);
}

void XGAsyncRequestManager::cancelPadErrorRecognitionWithQuesID(const QString &quesID, const Completion &done)
{
    post("/question/question/padCancelErQuestion", {{"quesID", quesID}}, done);
}

void XGAsyncRequestManager::getCollectionQuesCountGroupSubjectCompleteBlock(const Completion &done)
{
    get("/question/question/getPadCollectionQuestionBySubject", {}, done);
}

void XGAsyncRequestManager::getErrorQuesCountGroupSubjectCompleteBlock(const Completion &done)
{
    get("/question/question/getPadErQuestionBySubject", {}, done);
}

void XGAsyncRequestManager::getCollectionQuestionTreeWithSubjectID(const QString &subjectID, const Completion &done)
{
    post("/question/question/doPadCollectionQuestionTree", {{"subject_id", subjectID}}, done);
}

void XGAsyncRequestManager::getErrorQuestionTreeWithSubjectID(const QString &subjectID, const Completion &done)
{
    post("/question/question/doPadErrorQuestionTree", {{"subject_id", subjectID}}, done);
}

void XGAsyncRequestManager::getCollectionQuesByKeyID(const QString &origKeyID, qint64 page, qint64 size,
                                                     const Completion &done)
{
    get("/question/question/getPadCollectionNew", {{"origKeyID", origKeyID}, {"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::getWrongQuesByKeyID(const QString &origKeyID, qint64 page, qint64 size,
                                                const Completion &done)
{
    get("/question/question/getPadErQuestionNew", {{"origKeyID", origKeyID}, {"page", page}, {"size", size}}, done);
}

void XGAsyncRequestManager::addCollectionWithQuesID(qint64 quesID, qint64 subjectID, const Completion &done)
{
    post("/question/question/QuestionCollection", {{"QuesId", quesID}, {"SubjectId", subjectID}}, done);
}

void XGAsyncRequestManager::cancelCollectionWithQuesID(qint64 quesID, const Completion &done)
{
    post("/question/question/CancelCollection", {{"QuesId", quesID}}, done);
}

void XGAsyncRequestManager::collectionListWithPage(qint64 page, qint64 size, qint64 subjectID, const Completion &done)
{
    get("/question/question/getCollectionQuestionList", {{"page", page}, {"size", size}, {"subject_id", subjectID}},
        done);
}

void XGAsyncRequestManager::addErrorQuestionWithQuesID(const QString &quesID, qint64 subjectID, const Completion &done)
{
    post("/question/question/ErrorQuestionCollection", {{"QuesId", quesID}, {"SubjectId", subjectID}}, done);
}

void XGAsyncRequestManager::cancelErrorQuestionWithQuesID(qint64 quesID, const Completion &done)
{
    post("/question/question/CancelErrorCollection", {{"QuesId", quesID}}, done);
}

void XGAsyncRequestManager::errorQuestionListWithPage(qint64 page, qint64 size, qint64 subjectID,
                                                      const Completion &done)
{
    get("/question/question/getErrorQuestionList", {{"subject_id", subjectID}, {"page", page}, {"size", size}}, done);
}
