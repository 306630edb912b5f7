#include "messaging/base/TextUtils.h"

#include "messaging/base/Compression.h"

#include <gtest/gtest.h>

#include <QJsonObject>

TEST(TextUtils, WriteAndReadBase64AsPeersDo)
{
    EXPECT_EQ(cp_base64EncodedString(QByteArray(57, '\0'), 77), QString(76, 'A') + "\r\n");
    EXPECT_EQ(cp_base64EncodedString("abcd", 4), "YWJj\r\nZA==");
    EXPECT_EQ(cp_base64DecodedData("YW\r\n I="), "ab");
    EXPECT_EQ(cp_base64DecodedData("===="), std::nullopt);
    EXPECT_EQ(cp_base64DecodedString("/w=="), std::nullopt);
    EXPECT_EQ(CPMD5HexDigest(QByteArray()), "D41D8CD98F00B204E9800998ECF8427E");
    EXPECT_EQ(CPMD5HexDigest(QString("YWJj")), "900150983CD24FB0D6963F7D28E17F72");
}

TEST(TextUtils, CutAndCheckTexts)
{
    EXPECT_EQ(cp_trimLeft(" \n a b "), "a b ");
    EXPECT_EQ(cp_trimRight(" a b \n"), " a b");
    EXPECT_EQ(cp_trimLeft("  ") + cp_trimRight("  "), "");
    EXPECT_EQ(cp_splitOnChar("a,,b,", ','), (QStringList{"a", "", "b", ""}));
    EXPECT_EQ(cp_splitOnChar("", ','), QStringList());
    EXPECT_EQ(cp_substringFrom("abcd", 1, 3), "bc");
    EXPECT_TRUE(cp_isChinese("小明"));
    EXPECT_FALSE(cp_isChinese("小明1") || cp_isChinese(""));
    for (auto [seconds, text] : {std::pair{75.5, "01:15:500"}, {0.004, "00:00:004"}, {600, "10:00:000"}})
        EXPECT_EQ(mmssmsFromTimeInterval(seconds), text);
}

TEST(TextUtils, ReadNumbersAndTextsForEachOther)
{
    const QJsonObject reply{{"number", 1457000000123LL}, {"text", "12"}, {"null", QJsonValue()}};
    EXPECT_EQ(safeStringValueForKey(reply, "number"), "1457000000123");
    EXPECT_EQ(safeIntegerValueForKey(reply, "text"), 12);
    EXPECT_EQ(safeStringValueForKey(reply, "null"), "");
    EXPECT_FALSE(safeObjectForKey(reply, "null") || safeObjectForKey(reply, "missing"));
}

TEST(Compression, SpeaksZlibAndGzip)
{
    using namespace compression;
    const QByteArray data = QByteArray("homework ").repeated(50'000);
    const QByteArray zlib = cp_gz_compressedDataWithData(data), gzip = cp_gzipDeflate(data);
    EXPECT_TRUE(zlib.startsWith('\x78'));
    EXPECT_TRUE(gzip.startsWith("\x1f\x8b"));
    EXPECT_EQ(cp_gz_dataWithCompressedData(zlib), data);
    EXPECT_EQ(cp_gzipInflate(gzip), data);
    EXPECT_EQ(cp_gzipInflate(cp_zlibDeflate(data)), data);
    EXPECT_EQ(cp_zlibInflate({}), QByteArray());

    EXPECT_FALSE(cp_zlibInflate(gzip));
    EXPECT_FALSE(cp_zlibInflate(zlib.chopped(1)));
    EXPECT_FALSE(cp_gzipInflate(cp_gzipDeflate(QByteArray(mostInflatedBytes + 1, '\0'))));
}
