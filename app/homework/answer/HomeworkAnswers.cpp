/*
 * Brings a student's answers to the service. A new picture is saved on disk and then uploaded, and
 * its address replaces the file name in the answer. send() parks its request in "sending"; an
 * upload that succeeds calls sendAnswers(), which goes ahead once no other is left. The tables and
 * the waiting callbacks know an answer by its address inside "questions", so that vector must not
 * grow, shrink or be reordered while work is under way.
 */
#include "app/homework/answer/HomeworkAnswers.h"

#include "app/common/XGHelper.h"
#include "app/common/utils/UploadPicture.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Background.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"

#include <QImage>
#include <QTimer>
#include <QtConcurrent>

namespace {

// The picture of a choice question goes out empty, even if the model holds one.
QVariantMap entry(const QString &id, const XGQuesAnswerModel &answer, bool isChoice)
{
    return {{"question_id", id},
            {"answer", answer.answer},
            {"answer_pic", isChoice ? QString() : answer.answer_pic},
            {"answer_voi", answer.answer_voi}};
}

}

QVariantList answersToSend(const std::vector<XGQuestionModel> &questions)
{
    QVariantList entries;
    for (const XGQuestionModel &question : questions) {
        QVariantMap own = entry(question.questionID, question.quesAnswerModel, question.hasOptions());
        // A question without parts sends these as empty strings; it does not leave them out.
        own["subquestion"] = own["myAnswerPicFrom"] = "";
        if (question.haveChild()) {
            QVariantList parts;
            for (const XGSubQuestionModel &part : question.subQuesArray)
                parts.append(entry(part.questionID, part.subAnswerModel, part.subIsChoose));
            // What is typed travels with the parts in "subquestion"; pictures and their sources
            // are gathered on the question as well.
            own["answer"] = "";
            own["answer_pic"] = question.pairs(&XGQuesAnswerModel::answer_pic);
            own["myAnswerPicFrom"] = question.pairs(&XGQuesAnswerModel::answerPicFrom);
            own["subquestion"] = parts;
        }
        entries.append(own);
    }
    return entries;
}

HomeworkAnswers::HomeworkAnswers(const QString &homework, const QString &subject, std::vector<XGQuestionModel> given)
    : questions(std::move(given)), homeworkID(homework), subjectID(subject), folder(homework)
{
    folder.restore(questions);
}

std::vector<XGQuesAnswerModel *> HomeworkAnswers::answers()
{
    std::vector<XGQuesAnswerModel *> all;
    for (XGQuestionModel &question : questions)
        std::ranges::copy(question.answers(), std::back_inserter(all));
    return all;
}

// Pictures

void HomeworkAnswers::setPicture(XGQuesAnswerModel &answer, const QImage &picture, int source)
{
    // Two pictures in quick succession get the versions 1 and 2. When the first is saved, 1 no
    // longer equals 2 and its callback stops, leaving the answer in "uploading" for the second to
    // clear.
    const int version = ++versions[&answer];
    // Marked before the file is written, so that a send() in the meantime waits and does not go
    // out with the former picture.
    uploading.insert(&answer);
    folder.savePicture(answer.ID, picture).then(this, [=, this, &answer](const QString &name) {
        if (version != versions[&answer])
            return;
        if (!name.isEmpty())
            take(answer, name, source);
        // What a full disk could not take may still reach the service.
        upload(answer, QtConcurrent::run(workerPool(), jpegForUpload, picture), name.isEmpty() ? source : 0);
    });
}

// The picture is a file name from the folder or, when the disk could not take it, already the
// address on the service.
void HomeworkAnswers::take(XGQuesAnswerModel &answer, const QString &picture, int source)
{
    answer.answer_pic = picture;
    answer.answerPicFrom = QString::number(source);
    folder.keep(answer);
    emit pictureKept(answer.ID, folder.pictureOf(answer), source);
}

void HomeworkAnswers::upload(XGQuesAnswerModel &answer, QFuture<QByteArray> picture, int unsaved)
{
    uploading.insert(&answer);
    // The version is copied when the upload starts. A picture from an earlier visit has version 0,
    // which a new setPicture() turns into 1, so the late reply is dropped.
    const Completion done{this, [=, this, &answer, version = versions[&answer]](const Reply &reply) {
                              const QString address = reply.results("url").toString();
                              if (version != versions[&answer])
                                  return;
                              if (!saysSuccess(reply) || address.isEmpty())
                                  return finishUpload(
                                      answer, text(unsaved ? "answers.pictureNotSaved" : "answers.pictureNotUploaded"),
                                      unsaved);
                              if (unsaved) {
                                  take(answer, address, unsaved);
                              } else {
                                  // The folder is told first, while answer_pic still holds the
                                  // file name.
                                  folder.setUploaded(answer.answer_pic, address);
                                  answer.answer_pic = address;
                                  folder.keep(answer);
                              }
                              finishUpload(answer);
                          }};
    picture.then(this, [done](const QByteArray &jpeg) {
        api().myFilesAddWithac("public", jpeg, "filename", "homework", "image/jpeg", done);
    });
}

void HomeworkAnswers::finishUpload(XGQuesAnswerModel &answer, const QString &error, bool isLost)
{
    // After a failure too, so that the next send() tries a picture in the folder again. One
    // failure calls off the send that waits; uploads that end later then find nothing to send.
    uploading.remove(&answer);
    if (error.isEmpty())
        return sendAnswers();
    // After the hint about the network, which does not say what became of the homework.
    if (const auto waiting = std::exchange(sending, {}))
        QTimer::singleShot(0, this, [done = waiting->done, error] { done(false, error); });
    else if (isLost)
        QTimer::singleShot(0, this, [error] { hints::showError(error); });
}

// Sending

void HomeworkAnswers::send(State state, const Sent &done)
{
    sending = {state, done};
    for (XGQuesAnswerModel *answer : answers())
        if (isInFolder(answer->answer_pic) && !uploading.contains(answer))
            upload(*answer, QtConcurrent::run(workerPool(), folders::readFile, folder.pictureOf(*answer)));
    // Sends at once when there is no picture to wait for. Otherwise finishUpload() comes back
    // here.
    sendAnswers();
}

void HomeworkAnswers::sendAnswers()
{
    if (!sending || !uploading.isEmpty())
        return;
    // Emptied before the request goes out, so that an upload that ends later does not send the
    // answers twice.
    const auto [state, done] = *std::exchange(sending, {});
    folder.expectOnService(answers());
    const QString json = QString::fromUtf8(XGHelper::toJSONData(answersToSend(questions)));
    api().homeworkSaveWithHomeworkID(homeworkID, subjectID, QString::number(int(state)), json,
                                     {this, [=, this](const Reply &reply) {
                                          const bool isAccepted = reply.isAccepted() && reply.results().toInt() == 1;
                                          if (isAccepted && state == State::Submitted)
                                              folder.remove();
                                          else if (isAccepted)
                                              folder.forgetAnswers();
                                          // The text goes along with a success too, so the
                                          // receiver must look at isAccepted first.
                                          if (reply.isAccepted())
                                              done(isAccepted, state == State::Submitted ? "提交失败" : "暂存失败");
                                          else
                                              done(false, reply.isSuccess() ? reply.failureText() : QString());
                                      }});
}
