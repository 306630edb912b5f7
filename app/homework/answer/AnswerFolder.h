#pragma once

#include "app/homework/question/XGQuestionModel.h"

#include <QFuture>
#include <QJsonObject>
#include <QSet>

class QImage;

/// The folder in which a student's answers to one homework stay until the service has them, whatever becomes of the
/// client: a picture for each answer that has one, and what was not sent yet.
class AnswerFolder
{
public:
    explicit AnswerFolder(const QString &homeworkID);

    /// Puts what was not sent yet into the questions, which come from the service. An answer that another device has
    /// changed there since is the newer one, and stays. To what the questions hold then, giveUp() leads back.
    void restore(std::vector<XGQuestionModel> &questions);

    /// These answers are about to be sent. If the service has them later, no other device has put them there.
    void expectOnService(const std::vector<XGQuesAnswerModel *> &sent);

    /// Writes on a thread of its own, in order.
    void keep(const XGQuesAnswerModel &answer);

    /// The service has the answers. Their pictures stay.
    void forgetAnswers();
    void remove();

    /// Takes back what came since restore(), and keeps nothing more: a picture may still be on its way.
    void giveUp();

    /// Gives the name by which the answer knows its picture until that has a web address; an empty one when the picture
    /// could not be written.
    [[nodiscard]] QFuture<QString> savePicture(const QString &id, const QImage &picture);

    /// Both at once, for an answer that nobody sees any more.
    void keepPicture(XGQuesAnswerModel answer, const QImage &picture, int source);

    /// A picture that was saved here is to be found at a web address too.
    void setUploaded(const QString &picture, const QString &address);

    /// Where to find the picture of an answer: the file, as long as it holds that picture, else the web address.
    QString pictureOf(const XGQuesAnswerModel &answer) const;

private:
    QStringList namesOf(const QString &id) const;
    QString pathOf(const QString &picture) const { return student + '/' + picture; }
    bool isKnown(const XGQuesAnswerModel &onService) const;
    void write() const;

    QString student;      // the folder of all that this student has not sent yet
    QString homework;     // below it; empty when the homework's id is no name for a folder
    QJsonObject answers;  // by id
    QJsonObject found;    // the answers as restore() left them
    QSet<QString> spared; // the files of their pictures: new ones go beside them
    bool isGivenUp = false;
    QJsonObject uploaded; // web addresses of the pictures, by their names here
    QJsonObject known;    // by id: digests of what this machine has seen on the service or sent there
};

/// Whether a picture still waits to be uploaded.
[[nodiscard]] bool isInFolder(const QString &picture);
