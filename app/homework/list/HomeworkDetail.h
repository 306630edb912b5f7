#pragma once

#include "app/homework/answer/XGLookCorrectionVC.h"

/// What the service tells of one homework ("results"), as the screens that open it take it.
namespace homeworkdetail {

std::vector<XGQuestionModel> questions(const QJsonObject &results);

/// The questions with the answers that were saved.
std::vector<XGQuestionModel> draft(const QJsonObject &results);

Correction correction(const QJsonObject &results);

}
