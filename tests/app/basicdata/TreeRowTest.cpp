#include "app/basicdata/RATableViewCell.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/screens/ViewController.h"
#include "tests/support/Screen.h"

#include <gtest/gtest.h>

namespace {

TEST(TreeRow, ItsSignSaysWhetherItOpens)
{
    struct Case {
        RATableViewCell::Node node;
        const char *icon;
    };
    const auto window = showScreen(new ViewController, {320, 568});
    int top = 0, taps = 0;
    for (auto [node, icon] : {
             Case{{.detailText = "10 道题", .childrenCount = 2}, "TreeNodeExpand"},
             {{.childrenCount = 2, .isFolded = false}, "TreeNodeFold"},
             {{}, "TreeNode"},
             {{.childrenCount = 2, .level = 1}, "TreeNode"},
             {{.isRoot = true}, "TreeNodeExpand"},
             {{.childrenCount = 2, .level = 2, .isRoot = true}, "TreeNodeExpand"},
             {{.level = 9, .isRoot = true}, "TreeNode"},
         }) {
        auto *cell = new RATableViewCell(window->root());
        cell->setGeometry(0, std::exchange(top, top + cell->rowHeight), 320, cell->rowHeight);
        cell->show();
        node.title = "第一章 一元二次方程";
        cell->setupWithTitle(node);
        EXPECT_EQ(cell->findChild<PictureView *>()->name(), icon) << top;
        tap(cell->findChild<Button *>()); // nobody listens yet
        cell->additionButtonTapAction = [&] { ++taps; };
        tap(cell->findChild<Button *>());
    }
    EXPECT_EQ(taps, 7);
    savePicture(*window, "tree-rows");
}

}
