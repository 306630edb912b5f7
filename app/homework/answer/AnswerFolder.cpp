/*
 * Holds a homework's answers, picture addresses and digests as JSON objects in memory and copies
 * them to one answers.json, with the pictures as files near it. The constructor loads them,
 * restore() merges the kept answers into the questions from the service, and later changes write
 * the JSON again. The writing goes through a queue with a single thread, so the files change in
 * the order of the calls. The digests tell restore() whether the service's answer is one this
 * machine has seen or sent; if not, the kept answer gives way.
 */
#include "app/homework/answer/AnswerFolder.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/XGHelper.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/base/WorkQueue.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/ui/screens/Hints.h"

#include <QCryptographicHash>
#include <QDir>
#include <QImage>
#include <QJsonArray>
#include <QJsonDocument>
#include <QtConcurrentRun>

namespace {

constexpr char pictures[] = "BufferData/homework/";
constexpr int pictureQuality = 50;

// Used by both keep() and restore(), so a field added here is written and read back alike.
constexpr std::pair<const char *, QString XGQuesAnswerModel::*> keptFields[] = {
    {"answer", &XGQuesAnswerModel::answer},
    {"answer_pic", &XGQuesAnswerModel::answer_pic},
    {"answerPicFrom", &XGQuesAnswerModel::answerPicFrom},
    {"examResult", &XGQuesAnswerModel::examResult},
};

// Does one thing at a time, in order, and all of it before the program ends.
struct Disk : QThreadPool {
    Disk() { setMaxThreadCount(1); }
};

QThreadPool &disk()
{
    static Disk disk;
    return disk;
}

bool writeFile(const QString &path, const QByteArray &bytes)
{
    return QDir().mkpath(QFileInfo(path).path()) && folders::writeFile(path, bytes);
}

// The service may have moved since it gave the address of a picture.
QString placeOf(const QString &picture) { return QUrl(picture).toString(QUrl::RemoveScheme | QUrl::RemoveAuthority); }

// The same for an answer as it is sent and as it comes back.
QString digestOf(const XGQuesAnswerModel &answer, const QString &picture)
{
    // The line break parts the two: the answer "ab" without a picture and "a" with the picture "b"
    // would otherwise give one digest.
    const QString whole = XGHelper::replacePCSubmit(answer.answer) + '\n' + picture;
    return QCryptographicHash::hash(whole.toUtf8(), QCryptographicHash::Sha1).toHex();
}

QString digestOf(const XGQuesAnswerModel &answer) { return digestOf(answer, placeOf(answer.answer_pic)); }

QString studentFolder()
{
    const QString uid = settings().text(keys::uid);
    return folders::temporary() + '/' + (folders::isPlainName(uid) ? uid : "0");
}

}

bool isInFolder(const QString &picture) { return picture.startsWith(pictures); }

AnswerFolder::AnswerFolder(const QString &homeworkID)
    : student(studentFolder()), homework(folders::isPlainName(homeworkID) ? pictures + homeworkID : QString())
{
    disk().waitForDone(); // another screen may just have been left
    if (homework.isEmpty())
        return;
    // Content that is no JSON object gives empty objects, and the folder starts as if nothing had
    // been kept.
    const QJsonObject kept = QJsonDocument::fromJson(folders::readFile(pathOf(homework + "/answers.json"))).object();
    answers = kept["answers"].toObject();
    uploaded = kept["uploaded"].toObject();
    known = kept["known"].toObject();
}

// False only if digests were noted for this id and a filled answer on the service matches none of
// them. An id without a note counts as known, so its kept answer stays.
bool AnswerFolder::isKnown(const XGQuesAnswerModel &onService) const
{
    const bool isBlank = onService.answer.isEmpty() && onService.answer_pic.isEmpty();
    const QJsonArray digests = known[onService.ID].toArray();
    return isBlank || !known.contains(onService.ID) || digests.contains(digestOf(onService))
        || digests.contains(digestOf(onService, onService.answer_pic)); // as they were kept once
}

void AnswerFolder::expectOnService(const std::vector<XGQuesAnswerModel *> &sent)
{
    // Adds to the digests and replaces none: if the sending fails, the service still holds the
    // earlier answer, and that one must count as known too.
    for (const XGQuesAnswerModel *answer : sent)
        if (QJsonArray digests = known[answer->ID].toArray(); !digests.contains(digestOf(*answer)))
            known[answer->ID] = digests << digestOf(*answer);
    write();
}

void AnswerFolder::restore(std::vector<XGQuestionModel> &questions)
{
    for (XGQuestionModel &question : questions)
        for (XGQuesAnswerModel *answer : question.answers()) {
            // Must come before the digests are reset below, or every answer would match itself.
            if (!isKnown(*answer))
                answers.remove(answer->ID);
            known[answer->ID] = QJsonArray{digestOf(*answer)};
            const QJsonObject kept = answers.value(answer->ID).toObject();
            const QString onService = answer->answer_pic;
            for (const auto &[key, field] : keptFields)
                answer->*field = kept[key].toString(answer->*field);
            if (placeOf(answer->answer_pic) == placeOf(onService))
                answer->answer_pic = onService;
            // Another machine may have named a file of its own.
            if (isInFolder(answer->answer_pic) && pictureOf(*answer) == answer->answer_pic)
                answer->answer_pic = answer->answerPicFrom = QString();
            spared.insert(pictureOf(*answer));
        }
    found = answers;
}

void AnswerFolder::keep(const XGQuesAnswerModel &answer)
{
    QJsonObject kept;
    for (const auto &[key, field] : keptFields)
        kept[key] = answer.*field;
    answers[answer.ID] = kept;
    write();
}

void AnswerFolder::setUploaded(const QString &picture, const QString &address)
{
    uploaded[picture] = address;
    write();
}

void AnswerFolder::forgetAnswers()
{
    // The copy in found goes too, or a later giveUp() would bring back answers that the service
    // already has.
    answers = found = {};
    write();
}

void AnswerFolder::giveUp()
{
    // The flag is set last, because write() does nothing once it is true. After that an upload
    // that ends late no longer changes the file.
    answers = found;
    write();
    isGivenUp = true;
}

void AnswerFolder::write() const
{
    if (homework.isEmpty() || isGivenUp)
        return;
    const QByteArray json = QJsonDocument({{"answers", answers}, {"uploaded", uploaded}, {"known", known}}).toJson();
    disk().start([json, path = pathOf(homework + "/answers.json")] {
        static bool hasFailed = false; // said once, not with every letter typed
        const bool fails = !writeFile(path, json);
        // The exchange yields the outcome of the write before: the hint appears at a first
        // failure, and again only after a write has succeeded in between.
        if (!std::exchange(hasFailed, fails) && fails)
            onMainThread([] { hints::showError(text("answers.notKept")); });
    });
}

void AnswerFolder::remove()
{
    // Queued behind the writes already started, so none of those can bring the folder back.
    if (!homework.isEmpty())
        disk().start([folder = pathOf(homework)] { QDir(folder).removeRecursively(); });
}

// Two, so that a new picture leaves the one before in peace.
QStringList AnswerFolder::namesOf(const QString &id) const
{
    if (homework.isEmpty() || !folders::isPlainName(id))
        return {};
    return {homework + '/' + id + ".jpg", homework + "/second/" + id + ".jpg"};
}

// Waits for the disk: a full one must not cost the picture that the answer has.
void AnswerFolder::keepPicture(XGQuesAnswerModel answer, const QImage &picture, int source)
{
    const QString name = savePicture(answer.ID, picture).result();
    if (name.isEmpty())
        return;
    answer.answer_pic = name;
    answer.answerPicFrom = QString::number(source);
    keep(answer);
}

QFuture<QString> AnswerFolder::savePicture(const QString &id, const QImage &picture)
{
    const QStringList names = namesOf(id);
    // If the first file held the answer's picture at restore(), the new one goes into "second";
    // otherwise it takes the first name. So the picture to which giveUp() leads back is not
    // overwritten.
    const QString name = names.value(spared.contains(pathOf(names.value(0))) ? 1 : 0);
    // The address noted for the earlier picture of this name must go, or pictureOf() would show
    // the new file for an answer that still means the old picture.
    setUploaded(name, {});
    return QtConcurrent::run(&disk(), [picture, name, path = pathOf(name)] {
        const QByteArray jpeg = jpegOf(picture, pictureQuality);
        return !name.isEmpty() && !jpeg.isEmpty() && writeFile(path, jpeg) ? name : QString();
    });
}

// A file counts if the answer holds its name or the web address noted for it, and if it exists.
// Otherwise the field comes back unchanged, by which restore() recognises a local name without a
// file here.
QString AnswerFolder::pictureOf(const XGQuesAnswerModel &answer) const
{
    const QString &picture = answer.answer_pic;
    for (const QString &name : namesOf(answer.ID))
        if (!picture.isEmpty() && (picture == name || picture == uploaded[name].toString())
            && QFile::exists(pathOf(name)))
            return pathOf(name);
    return picture;
}
