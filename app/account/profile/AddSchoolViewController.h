#pragma once

#include "app/account/profile/SchoolPickerStep.h"

class SearchBar;

/// The last step of the school picker: the schools of a county, a search among them, and a way to type another.
class AddSchoolViewController : public SchoolPickerStep
{
public:
    explicit AddSchoolViewController(const SchoolPath &path) : SchoolPickerStep(Level::School, path) {}

    void viewDidLoad() override;

protected:
    void loadDataList() override;
    void choose(const Entry &school) override { path.finish(*this, school.name, school.id); }

private:
    void showAll();
    void showMatches(const QString &part);

    SearchBar *search = nullptr;
    QList<Entry> schools;
};
