#include "app/basicdata/BasicData.h"
#include "app/basicdata/CFReadlocData.h"
#include "app/basicdata/ParserOrignTreeData.h"
#include "app/basicdata/RADataObject.h"
#include "app/common/VUDFileHelper.h"
#include "tests/app/AppTest.h"

#include <QDir>

namespace {

struct Node {
    QVariant id, parent;
};

QString shape(const QList<TreeModelItemInfo> &nodes)
{
    QStringList texts;
    for (const TreeModelItemInfo &node : nodes) {
        EXPECT_EQ(node.hasChild, !node.contentAry.isEmpty());
        texts.append(node.uid.toString() + (node.hasChild ? "(" + shape(node.contentAry) + ")" : ""));
    }
    return texts.join(' ');
}

QString treeOf(const QList<Node> &nodes)
{
    QVariantList rows;
    for (const Node &node : nodes)
        rows.append(QVariantMap{{"id", node.id}, {"pid", node.parent}, {"name", "n"}});
    return shape(ParserOrignTreeData::getResultTreeData(
                     {{"success_response", QVariantMap{{"version", "1"}, {"treenodes", rows}}}})
                     .treenodes);
}

TEST(Trees, NodesFindTheirParents)
{
    EXPECT_EQ(treeOf({}), "");
    EXPECT_EQ(treeOf({{3, 1}, {1, 0}, {2, 1}}), "1(3 2)");
    EXPECT_EQ(treeOf({{1, ""}, {2, 1}, {3, 2}, {4, 9}}), "1(2(3)) 4");
    EXPECT_EQ(treeOf({{1, 0}, {2, "1"}}), "1 2"); // a number is no text
    EXPECT_EQ(treeOf({{1, 1}, {2, 1}}), "1(2)");
    EXPECT_EQ(treeOf({{QVariant(), QVariant()}, {1, QVariant()}}), " 1");
    EXPECT_EQ(treeOf({{1, 0}, {2, 3}, {3, 2}}), "1"); // a circle hangs from nothing
}

class TablesTest : public AppTest
{
};

TEST_F(TablesTest, TablesAreReadOnceTheyAreThere)
{
    QDir(VUDFileHelper::filePath("BasicData")).removeRecursively();
    EXPECT_TRUE(CFReadlocData::getArrayBasicDataWithFileName("Subject").isEmpty());
    ASSERT_TRUE(basicdata::loadBase());
    EXPECT_EQ(CFReadlocData::getArrayBasicDataWithFileName("Subject")[0].toMap()["section"], "初中");
    EXPECT_FALSE(CFReadlocData::getDictionaryBasicDataWithFileName("AreaAndType")["area"].toList().isEmpty());

    const auto chapter =
        RADataObject::initWithItem(CFReadlocData::getArrayBasicDataWithFileName("章节_初中数学")[0].toMap());
    EXPECT_FALSE(chapter.name.isEmpty());
    EXPECT_GT(chapter.ID, 0);
    EXPECT_EQ(chapter.quesCount, 10);
}

}
