#pragma once

#include "app/basicdata/Subjects.h"
#include "platform/ui/screens/ViewController.h"

class CategoryTree;
class PaperList;

/// The real papers of the last five years, and their knowledge points. Each of the two tabs has its own subject.
class XGPaperListVC : public ViewController
{
    Q_OBJECT

public:
    explicit XGPaperListVC(subjects::Papers whereFrom = subjects::Papers::FiveYearReal) : whereFrom(whereFrom) {}

    void viewDidLoad() override;

private:
    QString paperKind() const;
    QString subjectOf(subjects::PaperTab tab) const;
    void showTab(subjects::PaperTab tab);
    void chooseSubject();
    void screenSubjectWithSubject(const QString &subject, const QString &id);

    const subjects::Papers whereFrom;
    subjects::PaperTab object = subjects::PaperTab::Papers;
    PaperList *papers = nullptr;
    CategoryTree *points = nullptr;
};

/// The same for the simulations of the last three years.
struct XGThreeSimulationVC : XGPaperListVC {
    XGThreeSimulationVC() : XGPaperListVC(subjects::Papers::ThreeYearSimulate) {}
};
