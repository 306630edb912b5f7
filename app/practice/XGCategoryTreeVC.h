#pragma once

#include "app/basicdata/ScreenVersionView.h"
#include "platform/ui/screens/ViewController.h"

class CategoryTree;

/// The chapters of a textbook, for synchronous tests or famous-school papers. Subject and version are chosen above it.
class XGCategoryTreeVC : public ViewController
{
    Q_OBJECT

public:
    using Module = ScreenVersionView::Type;

    explicit XGCategoryTreeVC(Module module) : module(module) {}

    void viewDidLoad() override;

private:
    Button *addFilter(int column, std::function<void()> tapped);
    void chooseSubject();
    void chooseVersionMethod();
    void screenVersionWithVersion(const QString &version);
    /// The version that is remembered for the subject, while the tables know it; else their first.
    QString currentVersion() const;

    const Module module;
    const QString section = subjects::currentSection();
    subjects::Entry subject;
    Button *subjectButton = nullptr;
    Button *versionButton = nullptr;
    CategoryTree *tree = nullptr;
};
