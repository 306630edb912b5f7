#pragma once

#include "app/homework/question/XGQuestionModel.h"

#include <QFuture>
#include <QJsonObject>

class QImage;

/// The folder in which a student's answers to one homework stay until the service has them, whatever becomes of the
/// client: a picture for each answer that has one, and what was not sent yet.
class AnswerFolder
{
public:
    explicit AnswerFolder(const QString &homeworkID);

    /// Puts what was not sent yet into the questions, which come from the service. An answer that another device has
    /// changed there since is the newer one, and stays.
    void restore(std::vector<XGQuestionModel> &questions);

    /// These answers are about to be sent. If the service has them later, no other device has put them there.
    void expectOnService(const std::vector<XGQuesAnswerModel *> &sent);

    /// Writes on a thread of its own, in order.
    void keep(const XGQuesAnswerModel &answer);

    /// The service has the answers, or the student gave them up. Their pictures stay.
    void forgetAnswers();
    void remove();

    /// Gives the name by which the answer knows its picture until that has a web address; an empty one when the picture
    /// could not be written.
    [[nodiscard]] QFuture<QString> savePicture(const QString &id, const QImage &picture);

    /// The file of an answer's picture is to be found at a web address too.
    void setUploaded(const QString &id, const QString &address);

    /// Where to find the picture of an answer: the file, as long as it holds that picture, else the web address.
    QString pictureOf(const XGQuesAnswerModel &answer) const;

private:
    QString nameOf(const QString &id) const;
    QString pathOf(const QString &picture) const { return student + '/' + picture; }
    bool isKnown(const XGQuesAnswerModel &onService) const;
    void write() const;

    QString student;      // the folder of all that this student has not sent yet
    QString homework;     // below it; empty when the homework's id is no name for a folder
    QJsonObject answers;  // by id
    QJsonObject uploaded; // web addresses of the pictures, by id
    QJsonObject known;    // by id: digests of what this machine has seen on the service or sent there
};

/// Whether a picture still waits to be uploaded.
[[nodiscard]] bool isInFolder(const QString &picture);
