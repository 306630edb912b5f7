#include "messaging/people/CPGroup.h"

#include <QHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

namespace {

Shared<QHash<QString, std::weak_ptr<CPGroup>>> registry;

}

QString occupantMapToJSONString(const CPGroupOccupantMap &occupants)
{
    QJsonArray list;
    for (auto occupant = occupants.begin(); occupant != occupants.end(); ++occupant)
        list.append(QJsonObject{{"username", occupant.key()}, {"nickname", occupant.value()}});
    return QString::fromUtf8(QJsonDocument(list).toJson(QJsonDocument::Compact));
}

CPGroupOccupantMap occupantMapWithJSONString(const QString &json)
{
    CPGroupOccupantMap occupants;
    const QJsonArray list = QJsonDocument::fromJson(json.toUtf8()).array();
    for (const QJsonValue &occupant : list) {
        if (const QString username = occupant["username"].toString(); !username.isEmpty())
            occupants.insert(username, occupant["nickname"].toString());
    }
    return occupants;
}

bool isValidGroupId(const QString &id)
{
    static const QRegularExpression valid("\\A[^ @#_\\t]+\\z");
    return valid.match(id).hasMatch();
}

std::shared_ptr<CPGroup> CPGroup::groupWithId(const QString &id)
{
    if (!isValidGroupId(id))
        return nullptr;
    return registry.change([&](auto &groups) {
        std::weak_ptr<CPGroup> &known = groups[id];
        std::shared_ptr<CPGroup> group = known.lock();
        if (!group)
            known = group = std::shared_ptr<CPGroup>(new CPGroup(id));
        return group;
    });
}

void CPGroup::forgetAll()
{
    registry.change([](auto &groups) { groups.clear(); });
}
