#include "app/common/XGScheme.h"

#include "app/common/VUDFileHelper.h"
#include "platform/base/Folders.h"

#include <gmock/gmock.h>

#include <QDir>
#include <QTemporaryDir>

using namespace testing;

namespace {

class DownloadsTable : public Test
{
protected:
    void SetUp() override { folders::setRoot(home.path()); }
    void TearDown() override { folders::setRoot({}); }

    static QStringList names(const XGScheme &table, qint64 user)
    {
        QStringList names;
        for (const XGFileModel &file : table.resultFileListByUserID(user))
            names.append(file.paperName);
        return names;
    }

    QTemporaryDir home;
};

}

TEST_F(DownloadsTable, BelongToTheirStudentAndOutliveTheScreen)
{
    const qint64 student = 5'000'000'000;
    {
        XGScheme table("tovani.db");
        table.createFileTable();
        EXPECT_TRUE(table.insertFileWithFileID("a", student, 1, "期中", 2, "周末作业", "2016-03-05 12:00:00"));
        EXPECT_TRUE(table.insertFileWithFileID("a", student, 3, "期末'); DROP TABLE tvfile;", 4, "", "2016-03-06"));
        EXPECT_TRUE(table.insertFileWithFileID("b", 2, 1, "别人的", 2, "", "2016-03-07"));
    }
    XGScheme table("tovani.db");
    table.createFileTable();
    EXPECT_EQ(names(table, student), (QStringList{"期末'); DROP TABLE tvfile;", "期中"}));
    EXPECT_EQ(table.resultFileByFileID("a")->paperID, 3);
    EXPECT_FALSE(table.resultFileByFileID("c"));

    EXPECT_TRUE(table.deleteFileAtIndex(table.resultFileListByUserID(student)[0].ID));
    EXPECT_TRUE(table.deleteFileAtIndex(999));
    EXPECT_EQ(names(table, student), QStringList{"期中"});
}

TEST_F(DownloadsTable, StartAnewBesideADamagedFile)
{
    QFile file(VUDFileHelper::filePath("tovani.db"));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(QByteArray(4096, 'x'));
    file.close();

    XGScheme table("tovani.db");
    table.createFileTable();
    EXPECT_TRUE(table.insertFileWithFileID("a", 1, 1, "期中", 2, "", ""));
    EXPECT_EQ(QDir(folders::documents()).entryList({"tovani.db.damaged-*"}).size(), 1);
}

TEST_F(DownloadsTable, ReportWhatCouldNotBeStored)
{
    QDir(folders::documents()).mkdir("tovani.db");
    XGScheme table("tovani.db");
    table.createFileTable();
    EXPECT_FALSE(table.insertFileWithFileID("a", 1, 1, "期中", 2, "", ""));
    EXPECT_EQ(names(table, 1), QStringList());
}

TEST_F(DownloadsTable, KeepPropertyListsInTheDocumentsFolder)
{
    const QVariantMap cities{{"1", QVariantList{"沈阳", "大连"}}};
    EXPECT_FALSE(VUDFileHelper::isExistFile("CityList.plist"));
    EXPECT_TRUE(VUDFileHelper::writeAppData(cities, "CityList.plist"));
    EXPECT_TRUE(VUDFileHelper::isExistFile("CityList.plist"));
    EXPECT_EQ(VUDFileHelper::readAppData("CityList.plist"), cities);
    EXPECT_FALSE(VUDFileHelper::writeAppData(cities, "missing/CityList.plist"));
    EXPECT_EQ(VUDFileHelper::readAppData("missing"), QVariantMap());
}
