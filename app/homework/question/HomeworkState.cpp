/*
 * Asks the service for the homeworks of the same name and picks the right one by its ID, since a
 * name may occur more than once. If no row fits, `answered` gets an empty value together with the
 * reply.
 */
#include "app/homework/question/HomeworkState.h"

#include "app/net/XGAsyncRequestManager.h"

void askForState(const CommonModel &homework, QObject *asker,
                 std::function<void(const std::optional<CommonModel> &, const Reply &)> answered)
{
    constexpr int namesakes = 100;
    const auto find = [id = homework.homework_ID, answered = std::move(answered)](const Reply &reply) {
        for (const QVariant &row : reply["success_response"].toList())
            if (const auto now = CommonModel::initWithHomeWorkItem(row.toMap()); now.homework_ID == id)
                return answered(now, reply);
        answered({}, reply);
    };
    api().getHomeWorkListWithWork_name(homework.homework_name, 1, namesakes, 0, {asker, find});
}
