/*
 * The three area steps of the picker differ in which list they load and which step a tapped row
 * pushes. Each push builds a new path from the ids so far plus the chosen one, so a later step
 * holds every id above it. Cities and counties are narrowed to the parent id in the path;
 * provinces pass none and show the whole list.
 */
#include "app/account/profile/AreaSteps.h"

#include "app/account/profile/AddSchoolViewController.h"
#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/ui/screens/NavigationController.h"

using Api = XGAsyncRequestManager;

void AddProvinceViewController::loadDataList()
{
    loadAreas({"ProvinceList.plist", "BolProvinceList", &Api::getSchoolProvinceListCompleteBlock});
}

void AddProvinceViewController::choose(const Entry &province)
{
    static const QMap<QString, qint64> municipalities{
        {"北京市", 110000}, {"上海市", 310000}, {"天津市", 120000}, {"重庆市", 500000}};
    constexpr qint64 toItsCity = 100;
    // value() gives 0 for a name outside the map, which leads to the city step. 北京市 goes straight
    // to the counties with province 110000 and city 110100, so the names must match those of the
    // list exactly.
    if (const qint64 id = municipalities.value(province.name))
        navigation()->push(new AddCountyViewController({path.reg, id, id + toItsCity}));
    else
        navigation()->push(new AddCityViewController({path.reg, province.id}));
}

void AddCityViewController::loadDataList()
{
    loadAreas({"CityList.plist", keys::BolCityList, &Api::getSchoolCityListCompleteBlock}, path.provinceId);
}

void AddCityViewController::choose(const Entry &city)
{
    navigation()->push(new AddCountyViewController({path.reg, path.provinceId, city.id}));
}

void AddCountyViewController::loadDataList()
{
    loadAreas({"CountyList.plist", "BolCountyList", &Api::getSchoolCountyListCompleteBlock}, path.cityId);
}

void AddCountyViewController::choose(const Entry &county)
{
    navigation()->push(new AddSchoolViewController({path.reg, path.provinceId, path.cityId, county.id}));
}
