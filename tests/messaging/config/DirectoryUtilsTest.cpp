#include "messaging/config/DirectoryUtils.h"

#include "platform/base/Folders.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QSet>
#include <QTemporaryDir>

TEST(DirectoryUtils, GivesEveryChatterAFolderOfItsOwn)
{
    const QTemporaryDir home;
    folders::setRoot(home.path());
    const QString root = DirectoryUtils::chatRootDir() + "/";
    QSet<QString> found;
    const QStringList chatters{"bob",
                               "..",
                               ".",
                               "",
                               "../x",
                               "a/b",
                               "library",
                               "%",
                               QString(300, 'x'),
                               QString(301, 'x'),
                               DirectoryUtils::safeName("a/b")};
    for (const QString &chatter : chatters) {
        const QString folder = DirectoryUtils::chatDirForChatter(chatter);
        EXPECT_TRUE(QFileInfo(folder).isDir()) << chatter.toStdString();
        EXPECT_EQ(QDir(folder + "/../..").canonicalPath() + "/", root) << chatter.toStdString();
        found.insert(folder);
    }
    EXPECT_EQ(found.size(), chatters.size());
    EXPECT_EQ(DirectoryUtils::chatDirForChatter("bob"), root + "bob/messages");
}

TEST(DirectoryUtils, LosesNothingThatLiesInTheWay)
{
    const QTemporaryDir home;
    folders::setRoot(home.path());
    QFile file(folders::library() + "/chirpaDB");
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("precious"));
    file.close();
    EXPECT_TRUE(QFileInfo(DirectoryUtils::storeDir()).isDir());
    EXPECT_EQ(QDir(folders::library()).entryList({"chirpaDB.damaged-*"}).size(), 1);
}
