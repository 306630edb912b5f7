#include "app/common/CommonModel.h"
#include "app/common/TextForm.h"

#include <gtest/gtest.h>

namespace {

struct Area : modelBase<Area> {
    QString region_name = "before";
    qint64 region_id = 0;
    QVariantList children;
    static constexpr Field fields[] = {
        {"region_name", &Area::region_name}, {"region_id", &Area::region_id}, {"children", &Area::children}};
};

const QVariant null = QVariant::fromValue(nullptr);

}

TEST(modelBase, TakesNumbersAndTextsAlikeAndKeepsWhatIsMissing)
{
    const QVariantList rows{QVariantMap{{"region_name", 12}, {"region_id", "9007199254740993"}}, "no dictionary",
                            QVariantMap{{"region_name", null}, {"region_id", null}}, QVariantMap{}};
    const QList<Area> areas = Area::modelsWithRows(rows);
    ASSERT_EQ(areas.size(), 3);
    EXPECT_EQ(areas[0].region_name, "12");
    EXPECT_EQ(areas[0].region_id, 9007199254740993);
    EXPECT_EQ(areas[1].region_name, "");
    EXPECT_EQ(areas[1].region_id, 0);
    EXPECT_EQ(areas[2].region_name, "before");

    const QVariantMap data{{"region_name", "12"}, {"region_id", 9007199254740993ll}, {"children", QVariantList()}};
    EXPECT_EQ(areas[0].getObjectData(), data);
    Area unfilled;
    unfilled.region_name = QString();
    EXPECT_EQ(unfilled.getJSON(), R"({"children":[],"region_id":0,"region_name":null})");
    EXPECT_EQ(areas[1].getJSON(), R"({"children":[],"region_id":0,"region_name":""})");
}

TEST(CommonModel, TellsAHomeworkFromItsPaper)
{
    const auto homework = CommonModel::initWithHomeWorkItem({{"id", 31},
                                                             {"homework_id", "77"},
                                                             {"homework_name", "二次函数"},
                                                             {"submit_time", "1457150400"},
                                                             {"correct_status", "批改中"},
                                                             {"submit_status", "已提交"},
                                                             {"subject_id", null}});
    EXPECT_EQ(homework.homework_ID, "31");
    EXPECT_EQ(homework.paperID, 77);
    EXPECT_EQ(homework.homework_endtime, "1457150400");
    EXPECT_EQ(homework.homework_state, "批改中");
    EXPECT_EQ(homework.homework_submitStatus, "已提交");
    EXPECT_EQ(homework.subject_id, 0);
}

TEST(textForm, WritesValuesAsScreensCompareThem)
{
    EXPECT_EQ(textForm({}), "(null)");
    EXPECT_EQ(textForm(null), "<null>");
    EXPECT_EQ(textForm(0), "0");
    EXPECT_EQ(textForm(12.5), "12.5");
    EXPECT_EQ(textForm(true), "1");
    EXPECT_EQ(textForm("0"), "0");
    EXPECT_EQ(textForm(QVariantList{}), "[]");
}
