#pragma once

#include "app/homework/answer/AnswerFolder.h"

#include <QFuture>
#include <QHash>
#include <QObject>
#include <QSet>

#include <optional>

/// A student's answers to one homework, from the first one until the service has them. What a client that ended too
/// early has left on disk is among them.
class HomeworkAnswers : public QObject
{
    Q_OBJECT

public:
    /// As the service numbers them.
    enum class State { Submitted = 1, Draft = 2 };

    /// The error is empty when the student has seen it already.
    using Sent = std::function<void(bool isAccepted, const QString &error)>;

    HomeworkAnswers(const QString &homeworkID, const QString &subjectID, std::vector<XGQuestionModel> questions);

    std::vector<XGQuestionModel> questions;

    /// An answer has changed.
    void keep(const XGQuesAnswerModel &answer) { folder.keep(answer); }

    /// Takes a picture as the answer, drawn (1) or photographed (2), and uploads it.
    void setPicture(XGQuesAnswerModel &answer, const QImage &picture, int source);
    QString pictureOf(const XGQuesAnswerModel &answer) const { return folder.pictureOf(answer); }

    /// The same while these answers are being left: the next visit finds and uploads it.
    void keepPicture(const XGQuesAnswerModel &answer, const QImage &picture, int source)
    {
        folder.keepPicture(answer, picture, source);
    }

    /// Sends all answers once their pictures are uploaded; without one of those it sends nothing.
    void send(State state, const Sent &done);

    /// The student leaves without a draft: what an earlier visit has left is as it was.
    void giveUp() { folder.giveUp(); }

signals:
    void pictureKept(const QString &id, const QString &path, int source);

private:
    std::vector<XGQuesAnswerModel *> answers();
    void take(XGQuesAnswerModel &answer, const QString &picture, int source);

    /// A picture that could not be kept on disk becomes the answer only here: "unsaved" is its source.
    void upload(XGQuesAnswerModel &answer, QFuture<QByteArray> picture, int unsaved = 0);
    void finishUpload(XGQuesAnswerModel &answer, const QString &error = {}, bool isLost = false);
    void sendAnswers();

    const QString homeworkID;
    const QString subjectID;
    AnswerFolder folder;

    QHash<const XGQuesAnswerModel *, int> versions; // of the pictures: the reply to an older upload means nothing
    QSet<const XGQuesAnswerModel *> uploading;
    struct Sending {
        State state;
        Sent done;
    };
    std::optional<Sending> sending; // waits for the uploads
};

/// The answers as the service takes them, one entry a question.
[[nodiscard]] QVariantList answersToSend(const std::vector<XGQuestionModel> &questions);
