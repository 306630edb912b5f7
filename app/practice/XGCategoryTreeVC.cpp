/*
 * Shows the chapter tree of one textbook below two filter buttons, for subject and version. Both
 * choosers end in screenVersionWithVersion, which remembers the choice, relabels the buttons and
 * refills the tree. It reads the subject from the member, so that has to be set first.
 */
#include "app/practice/XGCategoryTreeVC.h"

#include "app/basicdata/CFReadlocData.h"
#include "app/basicdata/ScreenSubjectView.h"
#include "app/basicdata/SubjectAndVersionView.h"
#include "app/common/VUDFileHelper.h"
#include "app/practice/CategoryTree.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Layout.h"

using namespace subjects;

namespace {

constexpr int filterHeight = 42;

// Takes the first book whose displayName equals the version. Without a match the list is empty,
// and the tree has no rows.
QVariantList chaptersOf(const QString &subject, const QString &version)
{
    for (const QVariant &book : CFReadlocData::getArrayBasicDataWithFileName("章节_" + subject))
        if (book.toMap()["displayName"] == version)
            return book.toMap()["list"].toList();
    return {};
}

}

void XGCategoryTreeVC::viewDidLoad()
{
    setTitle(module == Module::StarTeacher ? "名校组卷" : "同步测验");
    subjectButton = addFilter(0, [this] { chooseSubject(); });
    versionButton = addFilter(1, [this] { chooseVersionMethod(); });
    tree = new CategoryTree(this);
    place(tree, [this] { return rect().adjusted(0, filterHeight, 0, 0); });
    subject = module == Module::StarTeacher ? rememberedSubject(keys::starTeacher_Info) : firstSubject(section);
    // Comes last because it writes to both buttons and the tree, and currentVersion needs the
    // subject.
    screenVersionWithVersion(currentVersion());
}

Button *XGCategoryTreeVC::addFilter(int column, std::function<void()> tapped)
{
    auto *button = new Button({}, {.text = theme::title, .fill = theme::background, .radius = 0}, this);
    button->setPicture("practice_filter");
    // Rounding the width up leaves no gap at odd widths: at 375, the columns start at 0 and 187,
    // each 188 wide, and the second ends at 375.
    place(button, [=, this] { return QRect(column * width() / 2, 0, (width() + 1) / 2, filterHeight); });
    onTap(button, std::move(tapped));
    return button;
}

void XGCategoryTreeVC::chooseSubject()
{
    if (module == Module::StarTeacher) {
        auto *chooser = new SubjectAndVersionView;
        connect(chooser, &SubjectAndVersionView::screenSubjectAndVersionWithSubject, this,
                [this](const QString &name, const QString &id, const QString &version) {
                    // This chooser delivers the version together with the subject, so
                    // currentVersion is not asked.
                    subject = {name, id};
                    screenVersionWithVersion(version);
                });
        return chooser->showInView(this);
    }
    auto *chooser = new ScreenSubjectView(withTextbooks(section), subject.name);
    connect(chooser, &ScreenSubjectView::screenSubjectWithSubject, this,
            [this](const QString &name, const QString &id) {
                // The subject is replaced before currentVersion runs, as that looks up the version
                // by the subject's name.
                subject = {name, id};
                screenVersionWithVersion(currentVersion());
            });
    chooser->showInView(this);
}

void XGCategoryTreeVC::chooseVersionMethod()
{
    auto *chooser = new ScreenVersionView(section + subject.name, module);
    connect(chooser, &ScreenVersionView::screenVersionWithVersion, this, &XGCategoryTreeVC::screenVersionWithVersion);
    chooser->showInView(this);
}

void XGCategoryTreeVC::screenVersionWithVersion(const QString &version)
{
    // StarTeacher keeps subject, ID and version in one record, from which viewDidLoad restores the
    // subject. Otherwise the version is stored under the subject's name.
    if (module == Module::StarTeacher)
        remember(keys::starTeacher_Info, {{"subject", subject.name}, {"subjectID", subject.id}, {"version", version}});
    else
        remember(keys::synchronousTest_Info, {{subject.name, version}});
    subjectButton->setText(section + subject.name);
    versionButton->setText(version);
    tree->showNodes(chaptersOf(section + subject.name, version));
}

QString XGCategoryTreeVC::currentVersion() const
{
    const QString before = ScreenVersionView::rememberedVersion(section + subject.name, module);
    const QList<Entry> known = versions(section, section + subject.name);
    // A remembered version counts only if the tables still list it. value(0) gives a default Entry
    // when the list is empty, where indexing would be out of range.
    return std::ranges::count(known, before, &Entry::name) ? before : known.value(0).name;
}
