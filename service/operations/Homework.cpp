#include "service/world/HomeworkDesk.h"
#include "service/world/Operation.h"

#include <QJsonDocument>

namespace service {
namespace {

// The one list that stands beside the envelope's "results" instead of in it.
Result listHomework(Call &call)
{
    QJsonArray list;
    for (const auto &value : call.world.store.content("homework").toArray()) {
        const QJsonObject homework = value.toObject();
        const bool isAsked =
            (call.number("id") == 0 || call["id"] == call.world.store.subjectId(homework["subject"].toString()))
            && homework["name"].toString().contains(call["work_name"]);
        if (isAsked && homework["class"] == (*call.student)["class"])
            list.append(HomeworkDesk(call.world, *call.student, homework["id"].toString()).listEntry());
    }
    Result result;
    result.envelope.remove("results");
    result.envelope["success_response"] = call.page(list);
    return result;
}

Result openHomework(Call &call)
{
    using State = HomeworkDesk::State;
    const HomeworkDesk desk(call.world, *call.student, call["homework_id"]);
    if (!desk.exists())
        return {Refused, "该作业不存在或已被老师删除"};
    if (call["homework_status"] == "1")
        return QJsonObject{{"paper_stract", desk.questions()}};
    if (call["homework_status"] == "2")
        return QJsonObject{{"content", desk.answers()}};
    return desk.state() == State::Corrected ? Result(desk.correction()) : Result(Refused, "老师还没有批改完");
}

Result saveHomework(Call &call)
{
    HomeworkDesk desk(call.world, *call.student, call["homework_id"]);
    const QJsonDocument answers = QJsonDocument::fromJson(call["questions"].toUtf8());
    if (!desk.exists() || !answers.isArray())
        return {Refused, "提交的作业不完整，请重试"};
    if (desk.state() >= HomeworkDesk::State::HandedIn)
        return {Refused, "该作业已经提交过了"};
    desk.keep(answers.array(), call["homework_status"] == "1");
    return 1;
}

}

const Operations homeworkOperations{
    {"/homework/manage_homepage/getStudentHomeworkList", listHomework},
    {"/optimize/optimize/homeworkDetail", openHomework},
    {"/optimize/optimize/homeworkSave", saveHomework},
};

}
