#include "app/basicdata/BasicData.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QDir>
#include <QJsonArray>
#include <QJsonObject>

namespace basicdata {
namespace {

using Api = XGAsyncRequestManager;

struct Table {
    QString name;
    std::function<void(const Completion &)> fetch;
};

struct NamedTable {
    const char *interface;
    const char *name;
    void (Api::*fetch)(const Completion &);
};

constexpr NamedTable namedTables[] = {
    {"subjectList", "Subject", &Api::getSubjectListCompleteBlock},
    {"questionTypeList", "QuestionType", &Api::getQuestionTypeListCompleteBlock},
    {"otherDataList", "AreaAndType", &Api::getOtherDataListCompleteBlock},
    {"examinationTypeList", "ExaminationPaperType", &Api::getExaminationTypeListCompleteBlock},
    {"teachVersion", "TeachVersion", &Api::getSubjectToTeachVersionCompleteBlock},
};

// The table behind an interface of the service; none for one that this client does not know.
std::optional<Table> tableOf(const QString &interface, const QString &subject)
{
    for (const NamedTable &table : namedTables)
        if (interface == table.interface)
            return Table{table.name, [&table](const Completion &done) { (api().*table.fetch)(done); }};
    if (interface.contains("teach"))
        return Table{"章节_" + subject, [=](const Completion &done) { api().getTeachTreeWith(subject, done); }};
    if (interface.contains("knowledge"))
        return Table{"知识点_" + subject, [=](const Completion &done) { api().getKnowledgeTreeWith(subject, done); }};
    return {};
}

bool updateBasicDataWithJson(const QVariant &json, const QString &table)
{
    return QDir().mkpath(QFileInfo(pathOf(table)).path()) && propertylist::write(pathOf(table), json);
}

// The subject comes from the service and becomes part of a file's name.
bool isSafe(const Table &table) { return folders::isPlainName(table.name + ".plist") && !table.name.contains(".."); }

QVariantMap ownTable(const QString &name)
{
    return propertylist::read(":/basicdata/" + name + ".plist").value_or(QVariant()).toMap();
}

// Elsewhere a reply without a number counts as accepted; here it would take a good table's place. The new table has
// the shape of the one that the client brings: a dictionary, or a list of records as every tree is.
bool holdsTable(const Reply &reply, const QString &name)
{
    if (!isConfirmed(reply))
        return false;
    const QJsonValue results = reply.response["results"];
    if (ownTable(name)["results"].typeId() == QMetaType::QVariantMap)
        return !results.toObject().isEmpty();
    const QJsonArray rows = results.toArray();
    return !rows.isEmpty() && std::all_of(rows.begin(), rows.end(), [](auto row) { return row.isObject(); });
}

// The version is stored last, so that a table that could not be had is asked for again at the next start.
void refetch(const Table &table, const QString &interface, const QString &version)
{
    table.fetch({&api(), [=, name = table.name](const Reply &reply) {
                     if (holdsTable(reply, name) && updateBasicDataWithJson(reply.response.toVariant(), name))
                         settings().set(interface, version);
                 }});
}

void refresh(const QString &interface, const QString &subject, const QString &version)
{
    const auto table = tableOf(interface, subject);
    if (!table)
        settings().set("unknownTable." + interface, version); // under its bare name it could replace any setting
    else if (isSafe(*table) && settings().text(interface) != version)
        refetch(*table, interface, version);
}

}

QString pathOf(const QString &table) { return VUDFileHelper::filePath("BasicData/" + table + ".plist"); }

bool loadBase()
{
    bool isComplete = true;
    for (const QVariant &value : ownTable("Versions")["results"].toList()) {
        const QVariantMap entry = value.toMap();
        const QString interface = entry["interface_name"].toString();
        const QString table = tableOf(interface, entry["interface_upsubject"].toString())->name;
        if (updateBasicDataWithJson(ownTable(table), table))
            settings().set(interface, entry["interface_version"]);
        else
            isComplete = false;
    }
    return isComplete;
}

void checkVersion()
{
    api().getDataVersionCompleteBlock({&api(), [](const Reply &reply) {
                                           if (!reply.isAccepted())
                                               return;
                                           for (const QVariant &value : reply.rows()) {
                                               const QVariantMap entry = value.toMap();
                                               refresh(entry["interface_name"].toString(),
                                                       entry["interface_upsubject"].toString(),
                                                       entry["interface_version"].toString());
                                           }
                                       }});
}

}
