#pragma once

#include "app/account/profile/SchoolPickerStep.h"

/// The first step of the school picker.
class AddProvinceViewController : public SchoolPickerStep
{
public:
    explicit AddProvinceViewController(const SchoolPath &path) : SchoolPickerStep(Level::Province, path) {}

protected:
    void loadDataList() override;
    void choose(const Entry &province) override;
};

/// The cities of a province; a municipality skips this step.
class AddCityViewController : public SchoolPickerStep
{
public:
    explicit AddCityViewController(const SchoolPath &path) : SchoolPickerStep(Level::City, path) {}

protected:
    void loadDataList() override;
    void choose(const Entry &city) override;
};

class AddCountyViewController : public SchoolPickerStep
{
public:
    explicit AddCountyViewController(const SchoolPath &path) : SchoolPickerStep(Level::County, path) {}

protected:
    void loadDataList() override;
    void choose(const Entry &county) override;
};
