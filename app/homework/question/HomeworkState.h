#pragma once

#include "app/common/CommonModel.h"
#include "app/net/Reply.h"

#include <optional>

/// How far a student has come with a homework. The service says it in two texts.
enum class HomeworkState { Unknown, Open, Draft, HandedIn, Corrected };

inline HomeworkState stateOf(const CommonModel &homework)
{
    if (homework.homework_submitStatus == "未提交")
        return HomeworkState::Open;
    if (homework.homework_submitStatus == "暂存")
        return HomeworkState::Draft;
    if (homework.homework_submitStatus != "已提交")
        return HomeworkState::Unknown;
    return homework.homework_state == "已批改" ? HomeworkState::Corrected : HomeworkState::HandedIn;
}

inline bool isHandedIn(const CommonModel &homework) { return stateOf(homework) >= HomeworkState::HandedIn; }

/// Asks the service how a homework stands by now: the list that it was taken from may be old. Its answer may lack it.
void askForState(const CommonModel &homework, QObject *asker,
                 std::function<void(const std::optional<CommonModel> &now, const Reply &)> answered);
