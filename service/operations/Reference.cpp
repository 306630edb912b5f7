/*
 * Serves reference data that is the same for everybody: tables of the store as they are, subject
 * trees, and areas with their schools. The tables need no code of their own, so table() and tree()
 * build handlers from a name. The area requests all read one tree and differ in how many levels
 * below() goes down before the entries are listed.
 */
#include "service/world/Operation.h"

namespace service {
namespace {

std::function<Result(Call &)> table(const QString &name)
{
    return [=](Call &call) -> Result { return call.world.store.table(name); };
}

// The table name is the kind followed by the subject as sent, so the client must send the name and
// not an id. A name without a table gives no array and is refused.
std::function<Result(Call &)> tree(const QString &kind)
{
    return [=](Call &call) {
        const QJsonValue tree = call.world.store.table(kind + call["Subject"]);
        return tree.isArray() ? Result(tree) : Result(Refused, "没有该学科的数据");
    };
}

// Areas are written as one tree: provinces, cities, counties, each with "id", "name" and "list"; the list of a county
// holds the names of its schools.

QJsonArray provinces(const Call &call) { return call.world.store.content("areas").toArray(); }

// Renames the keys for the clients and leaves out "list", so the levels below are not sent along.
QJsonArray listAreas(const QJsonArray &areas)
{
    QJsonArray list;
    for (const auto &area : areas)
        list.append(QJsonObject{{"region_id", area.toObject()["id"]}, {"region_name", area.toObject()["name"]}});
    return list;
}

// Gives an object from the id of each parent to the list of its children. The id is turned into
// text because JSON keys are strings: a parent 3 with two children becomes {"3": [..., ...]}.
QJsonObject areasByParent(const QJsonArray &parents)
{
    QJsonObject lists;
    for (const auto &parent : parents)
        lists[QString::number(parent.toObject()["id"].toInt())] = listAreas(parent.toObject()["list"].toArray());
    return lists;
}

// Goes one level down and joins the children in one list: two provinces with 3 and 2 cities give 5
// cities. The children no longer show which parent they came from.
QJsonArray below(const QJsonArray &areas)
{
    QJsonArray all;
    for (const auto &area : areas)
        for (const auto &child : area.toObject()["list"].toArray())
            all.append(child);
    return all;
}

Result listProvinces(Call &call) { return listAreas(provinces(call)); }

// The parents are provinces, so the lists hold cities.
Result listCities(Call &call) { return areasByParent(provinces(call)); }

// The parents are the cities, one level down, so the lists hold counties.
Result listCounties(Call &call) { return areasByParent(below(provinces(call))); }

Result listSchools(Call &call)
{
    // Two steps down from the provinces are the counties, whose own lists hold plain names instead
    // of objects.
    for (const auto &county : below(below(provinces(call)))) {
        if (county.toObject()["id"].toInt() != call.number("region_id"))
            continue;
        QJsonArray schools;
        for (const auto &name : county.toObject()["list"].toArray()) {
            // Schools have no ids in the content, so one is made from the county id and the
            // position, counted from 1: the third school of county 7 is 703. Ids stay distinct for
            // up to 100 schools in a county, and a name inserted in the middle shifts those after
            // it, so new names belong at the end.
            const int id = call.number("region_id") * 100 + int(schools.size()) + 1;
            schools.append(QJsonObject{{"school_id", id}, {"unit_id", id}, {"school_name", name}});
        }
        return schools;
    }
    return {Refused, "该地区不存在"};
}

}

const Operations referenceOperations{
    {"/optimize/optimize/controlInterfaceVersion", table("Versions"), Operation::Anybody},
    {"/optimize/optimize/subjectList", table("Subject"), Operation::Anybody},
    {"/optimize/optimize/questionTypeList", table("QuestionType"), Operation::Anybody},
    {"/optimize/optimize/examinationTypeList", table("ExaminationPaperType"), Operation::Anybody},
    {"/optimize/optimize/otherDataList", table("AreaAndType"), Operation::Anybody},
    {"/optimize/optimize/getJcListBySubjectId", table("TeachVersion"), Operation::Anybody},
    {"/optimize/optimize/teachTree", tree("章节_"), Operation::Anybody},
    {"/optimize/optimize/knowledgeTree", tree("知识点_"), Operation::Anybody},
    {"/user/area/getSchollCountryList", listProvinces, Operation::Anybody},
    {"/user/area/getAllCityList", listCities, Operation::Anybody},
    {"/user/area/getAllAddressList", listCounties, Operation::Anybody},
    {"/user/area/getSchoolNameList", listSchools, Operation::Anybody},
};
}
