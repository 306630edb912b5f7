#include "app/basicdata/AreaModels.h"

#include <gtest/gtest.h>

TEST(AreaModels, FillFromRecordsAndKeepANameInItsBox)
{
    const auto area = CFRACityObject::modelAutoParseWithDictionary(
        QVariantMap{{"name", "杭州市"}, {"father_id", 330000}, {"children", QVariantList{"西湖区"}}});
    ASSERT_TRUE(area);
    EXPECT_EQ(area->father_id, "330000");
    EXPECT_EQ(area->children.size(), 1);

    CFNameModel model;
    model.name = area->name;
    EXPECT_LT(model.currentSize().width(), 100);
    model.name = model.name.repeated(10);
    EXPECT_EQ(model.currentSize().width(), 100);
}
