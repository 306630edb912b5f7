/*
 * Shows a menu of four practice screens under a switch between junior and senior section. The
 * switch writes the section to the settings, and each tap builds a new screen, so a screen opened
 * later starts from the section chosen by then.
 */
#include "app/practice/XGPracticeVC.h"

#include "app/common/VUDFileHelper.h"
#include "app/common/views/MenuList.h"
#include "app/practice/XGCategoryTreeVC.h"
#include "app/practice/XGPaperListVC.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/controls/SegmentedControl.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"

namespace {

QWidget *sectionChoice()
{
    const QStringList sections{subjects::junior, subjects::senior};
    const auto keep = [](const QString &section) { settings().set(keys::section, section); };
    // Stores the current section at once, so the setting has a value even if the switch is never
    // touched.
    keep(subjects::currentSection());

    auto *strip = new Panel({.lineBelow = true}, nullptr);
    strip->resize(0, 56);
    auto *choice = new SegmentedControl(sections, strip);
    // The positions follow the order of sections: 0 is junior, 1 is senior. Selecting before the
    // connection is made keeps this step from storing anything.
    choice->select(subjects::currentSection() == subjects::junior ? 0 : 1);
    place(choice, [strip] { return strip->rect().adjusted(60, 12, -60, -12); });
    QObject::connect(choice, &SegmentedControl::changed, choice, [=](int item) { keep(sections[item]); });
    return strip;
}

}

void XGPracticeVC::viewDidLoad()
{
    setTitle("练与测");
    const auto open = [this](ViewController *screen) { navigation()->push(screen); };
    using enum ScreenVersionView::Type;
    auto *list = new MenuList(this, 56);
    list->setHeader(sectionChoice());
    // The row actions copy open, because they run after this method has returned.
    list->setGroups(
        {{{{"practice_synchronous", "同步测验", [=] { open(new XGCategoryTreeVC(SynchronousTest)); }, {{"按教材章节"}}},
           {"practice_famous", "名校组卷", [=] { open(new XGCategoryTreeVC(StarTeacher)); }, {{"按教材章节"}}}}},
         {{{"practice_real", "五年真题", [=] { open(new XGPaperListVC); }, {{"试卷与知识点"}}},
           {"practice_simulation", "三年模拟", [=] { open(new XGThreeSimulationVC); }, {{"试卷与知识点"}}}}}});
}
