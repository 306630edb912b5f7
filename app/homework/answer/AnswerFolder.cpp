#include "app/homework/answer/AnswerFolder.h"

#include "app/common/VUDFileHelper.h"
#include "platform/base/Folders.h"
#include "platform/base/WorkQueue.h"

#include <QDir>
#include <QImage>
#include <QJsonDocument>
#include <QSaveFile>

namespace {

constexpr char pictures[] = "BufferData/homework/";
constexpr int pictureQuality = 50;

constexpr std::pair<const char *, QString XGQuesAnswerModel::*> keptFields[] = {
    {"answer", &XGQuesAnswerModel::answer},
    {"answer_pic", &XGQuesAnswerModel::answer_pic},
    {"answerPicFrom", &XGQuesAnswerModel::answerPicFrom},
    {"examResult", &XGQuesAnswerModel::examResult},
};

WorkQueue &disk()
{
    static WorkQueue queue("answers");
    return queue;
}

QString studentFolder()
{
    const QString uid = VUDFileHelper::userDefaults().text(keys::uid);
    return folders::temporary() + '/' + (folders::isPlainName(uid) ? uid : "0");
}

}

bool isInFolder(const QString &picture) { return picture.startsWith(pictures); }

AnswerFolder::AnswerFolder(const QString &homeworkID)
    : student(studentFolder()), homework(folders::isPlainName(homeworkID) ? pictures + homeworkID : QString())
{
    disk().sync([] {}); // another screen may just have been left
    QFile file(pathOf(homework + "/answers.json"));
    if (homework.isEmpty() || !file.open(QIODevice::ReadOnly))
        return;
    const QJsonObject kept = QJsonDocument::fromJson(file.readAll()).object();
    answers = kept["answers"].toObject();
    uploaded = kept["uploaded"].toObject();
}

void AnswerFolder::restore(std::vector<XGQuestionModel> &questions) const
{
    for (XGQuestionModel &question : questions)
        for (XGQuesAnswerModel *answer : question.answers()) {
            const QJsonObject kept = answers[answer->ID].toObject();
            for (const auto &[key, field] : keptFields)
                answer->*field = kept[key].toString(answer->*field);
            // Another machine may have named a file of its own.
            if (isInFolder(answer->answer_pic) && !QFile::exists(pathOf(answer->answer_pic)))
                answer->answer_pic = answer->answerPicFrom = QString();
        }
}

void AnswerFolder::keep(const XGQuesAnswerModel &answer)
{
    QJsonObject kept;
    for (const auto &[key, field] : keptFields)
        kept[key] = answer.*field;
    answers[answer.ID] = kept;
    write();
}

void AnswerFolder::setUploaded(const QString &id, const QString &address)
{
    uploaded[id] = address;
    write();
}

void AnswerFolder::forgetAnswers()
{
    answers = {};
    write();
}

void AnswerFolder::write() const
{
    if (homework.isEmpty())
        return;
    const QByteArray json = QJsonDocument({{"answers", answers}, {"uploaded", uploaded}}).toJson();
    disk().async([json, folder = pathOf(homework)] {
        QSaveFile file(folder + "/answers.json");
        if (!QDir().mkpath(folder) || !file.open(QIODevice::WriteOnly) || !file.write(json) || !file.commit())
            qWarning("Answers could not be written: %s", qPrintable(file.errorString()));
    });
}

void AnswerFolder::remove()
{
    if (!homework.isEmpty())
        disk().async([folder = pathOf(homework)] { QDir(folder).removeRecursively(); });
}

QString AnswerFolder::savePicture(const QString &id, const QImage &picture) const
{
    const QString name = homework + '/' + id + ".jpg";
    QSaveFile file(pathOf(name));
    const bool isSaved = !homework.isEmpty() && folders::isPlainName(id) && QDir().mkpath(pathOf(homework))
        && file.open(QIODevice::WriteOnly) && picture.save(&file, "JPEG", pictureQuality) && file.commit();
    return isSaved ? name : QString();
}

QString AnswerFolder::pictureOf(const XGQuesAnswerModel &answer) const
{
    const QString &picture = answer.answer_pic;
    const QString name = homework + '/' + answer.ID + ".jpg";
    const bool isHere = picture == name || (!picture.isEmpty() && picture == uploaded[answer.ID].toString());
    return isHere && QFile::exists(pathOf(name)) ? pathOf(name) : picture;
}
