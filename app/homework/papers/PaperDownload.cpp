#include "app/homework/papers/PaperDownload.h"

#include "app/common/VUDFileHelper.h"
#include "app/homework/papers/FileDownload.h"
#include "app/homework/question/HomeworkState.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/ViewController.h"

#include <QDateTime>
#include <QFileInfo>

namespace {

constexpr int paperPort = 81; // a service that names its port, as the local one does, has everything on that one

qint64 student() { return settings().integer(keys::uid); }

QString now(const QString &pattern) { return QDateTime::currentDateTime().toString(pattern); }

// The papers with the solutions are for those who have handed in their own.
QString paperService(const CommonModel &homework)
{
    QUrl address(configuration::text("api"));
    address.setPort(address.port(paperPort));
    address.setPath(isHandedIn(homework) ? "/examples/Core/paper/teacher.php" : "/examples/Core/paper/student.php");
    return address.toString();
}

void fetch(const CommonModel &homework, const QString &downurl, ViewController &screen)
{
    const QString fileID = now("yyyyMMddHHmmss") + QString::number(homework.paperID);
    auto *download = new FileDownload(QUrl(downurl), DownloadedPapers::pathOf(fileID), &screen);
    QObject::connect(download, &FileDownload::finished, &screen, [=, &screen](bool isWhole) {
        screen.hideHud();
        if (!isWhole || !DownloadedPapers().add(homework, fileID))
            return hints::showError("下载失败");
        Alert{.title = text("prompt"), .message = "下载成功，您可以去个人中心我的下载中查看", .buttons = {text("ok")}}
            .show(&screen);
    });
}

}

void downLoadWithModel(const CommonModel &homework, ViewController &screen)
{
    screen.showHud("正在下载中...");
    api().downloadwithUrl(paperService(homework), homework.paperID,
                          {&screen, [=, &screen](const Reply &reply) {
                               if (reply.isAccepted())
                                   return fetch(homework, reply["downurl"].toString(), screen);
                               screen.hideHud();
                               if (reply.failure == Reply::Failure::CannotDecode)
                                   hints::showError("下载失败");
                               else
                                   api().showProgressHUDWith(reply);
                           }});
}

QString DownloadedPapers::pathOf(const QString &fileID) { return FileDownload::pathOf(fileID + ".docx"); }

QString DownloadedPapers::mailFolderOf(const QString &path)
{
    return folders::temporary() + "/mail/" + QFileInfo(path).completeBaseName();
}

bool DownloadedPapers::add(const CommonModel &homework, const QString &fileID)
{
    return insertFileWithFileID(fileID, student(), homework.paperID, homework.homework_name,
                                homework.homework_ID.toLongLong(), homework.homework_name, now("yyyy-MM-dd HH:mm:ss"));
}

QList<XGFileModel> DownloadedPapers::own() const { return resultFileListByUserID(student()); }
