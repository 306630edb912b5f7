#include "platform/base/UserDefaults.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

struct UserDefaultsTest : testing::Test {
    QTemporaryDir folder;
    QString path = folder.filePath("settings.plist");
};

TEST_F(UserDefaultsTest, KeepsTheKindOfEachValueAcrossARestart)
{
    const QVariantMap values{{"text", "12"},
                             {"number", qint64(-12)},
                             {"flag", true},
                             {"real", 1.5},
                             {"list", QVariantList{qint64(1), "二"}},
                             {"map", QVariantMap{{"a", QByteArray("\0b", 2)}}}};
    {
        UserDefaults store(path);
        for (auto entry = values.begin(); entry != values.end(); ++entry)
            store.set(entry.key(), entry.value());
        store.set("gone", "x");
        store.set("gone", QVariant::fromValue(nullptr));
        QCoreApplication::processEvents();
        EXPECT_EQ(propertylist::read(path), QVariant(values)) << "a program that crashes now loses them";
    }
    EXPECT_EQ(propertylist::read(path), QVariant(values));
    EXPECT_EQ(QFile::permissions(path) & (QFile::ReadGroup | QFile::ReadOther), QFile::Permissions());
}

TEST_F(UserDefaultsTest, SetsADamagedFileAsideAndStartsEmpty)
{
    QFile file(path);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write("<plist><dict><key>tok");
    file.close();

    UserDefaults store(path);
    EXPECT_FALSE(store.contains("tok"));
    store.set("token", "t");
    EXPECT_TRUE(store.synchronize());
    EXPECT_EQ(QDir(folder.path()).entryList({"*.damaged-*"}).size(), 1);
}

TEST(Folders, TakesOnlyPlainNamesFromOutside)
{
    for (const char *name : {"a", "..a", "作业 1.doc"})
        EXPECT_TRUE(folders::isPlainName(name)) << name;
    for (const QString &name : {QString(""), QString("."), QString(".."), QString("a/b"), QString(256, 'a')})
        EXPECT_FALSE(folders::isPlainName(name)) << qPrintable(name);
}
