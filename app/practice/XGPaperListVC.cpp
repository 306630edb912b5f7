/*
 * Switches between a paged list of papers and a tree of knowledge points, each with its own
 * remembered subject. showTab is the common path: the first display, a tab change and a new
 * subject all go through it. The subject is not held in a member but read back from the store
 * through subjectOf.
 */
#include "app/practice/XGPaperListVC.h"

#include "app/basicdata/CFReadlocData.h"
#include "app/basicdata/ScreenSubjectView.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/practice/CategoryTree.h"
#include "app/practice/PaperList.h"
#include "platform/ui/controls/SegmentedControl.h"
#include "platform/ui/screens/Layout.h"

using namespace subjects;

namespace {

constexpr int tabsHeight = 52;

}

void XGPaperListVC::viewDidLoad()
{
    setTitle(whereFrom == Papers::FiveYearReal ? "五年真题" : "三年模拟");
    // Writes back the subject found for each of the four pairs of tab and section, so that all
    // have a stored entry before showTab reads one.
    for (const PaperTab tab : {PaperTab::Papers, PaperTab::KnowledgePoints})
        for (const char *section : {junior, senior})
            rememberSubject(keyOf(whereFrom, tab), rememberedSubject(keyOf(whereFrom, tab), section), section);

    auto *choice = new SegmentedControl({"试卷", "知识点"}, this);
    place(choice, [this] { return QRect(60, theme::gap, width() - 120, tabsHeight - 2 * theme::gap); });
    connect(choice, &SegmentedControl::changed, this, [this](int tab) { showTab(PaperTab(tab)); });
    // Subject and kind are worked out at every request, so a new subject takes effect on the next
    // load without a new list.
    const auto fetch = [this](int page, int size, const Completion &done) {
        api().getPaperListWithPage(page, size, {{"subject", subjectOf(PaperTab::Papers)}, {"paper_kind", paperKind()}},
                                   done);
    };
    papers = new PaperList(fetch, this);
    points = new CategoryTree(this);
    for (QWidget *list : std::initializer_list<QWidget *>{papers, points})
        place(list, [this] { return rect().adjusted(0, tabsHeight, 0, 0); });
    showTab(object);
}

// A junior section with FiveYearReal gives "中考真题", any other section with ThreeYearSimulate
// "高考模拟".
QString XGPaperListVC::paperKind() const
{
    return QString(currentSection() == junior ? "中考" : "高考")
        + (whereFrom == Papers::FiveYearReal ? "真题" : "模拟");
}

QString XGPaperListVC::subjectOf(PaperTab tab) const
{
    return currentSection() + rememberedSubject(keyOf(whereFrom, tab)).name;
}

void XGPaperListVC::showTab(PaperTab tab)
{
    // Set first, since chooseSubject and screenSubjectWithSubject use it to tell whose subject is
    // being changed.
    object = tab;
    setRightItem({.text = subjectOf(tab), .tapped = [this] { chooseSubject(); }, .isMain = true});
    papers->setVisible(tab == PaperTab::Papers);
    points->setVisible(tab != PaperTab::Papers);
    // Showing a tab always refills it: papers start over, and the tree comes back with its nodes
    // folded.
    if (tab == PaperTab::Papers)
        papers->startOver();
    else
        points->showNodes(CFReadlocData::getArrayBasicDataWithFileName("知识点_" + subjectOf(tab)));
}

void XGPaperListVC::chooseSubject()
{
    auto *chooser = new ScreenSubjectView(whereFrom, object);
    connect(chooser, &ScreenSubjectView::screenSubjectWithSubject, this, &XGPaperListVC::screenSubjectWithSubject);
    chooser->showInView(this);
}

void XGPaperListVC::screenSubjectWithSubject(const QString &subject, const QString &id)
{
    // Must precede showTab, which reads the subject from the store.
    rememberSubject(keyOf(whereFrom, object), {subject, id});
    showTab(object);
}
