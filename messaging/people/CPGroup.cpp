#include "messaging/people/CPGroup.h"

#include "messaging/base/Registry.h"
#include "messaging/config/CPConfigManager.h"
#include "platform/base/Folders.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>

namespace {

// Never deleted: groups may be held until the very end.
Registry<CPGroup> &registry = *new Registry<CPGroup>;

QString account() { return CPConfigManager::shareManager().loginAccount(); }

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
    for (const QJsonValue &occupant : list)
        if (const QString username = occupant["username"].toString(); !username.isEmpty())
            occupants.insert(username, occupant["nickname"].toString());
    return occupants;
}

bool isValidGroupId(const QString &id)
{
    static const QRegularExpression valid("\\A[^ @#_\\t]+\\z");
    return folders::isPlainName(id) && valid.match(id).hasMatch();
}

std::shared_ptr<CPGroup> CPGroup::groupWithId(const QString &id)
{
    return isValidGroupId(id) ? registry.objectWithId(id, [&] { return new CPGroup(id); }) : nullptr;
}

void CPGroup::forgetAll() { registry.forgetAll(); }

bool CPGroup::isBlocked() const
{
    const CPGroupInfo known = info();
    return known.isShieldGroup || known.admins.contains(account());
}

QStringList CPGroup::members() const
{
    const CPGroupInfo known = info();
    return known.members + known.admins;
}

QStringList CPGroup::occupants() const
{
    const CPGroupInfo known = info();
    return known.owner.isEmpty() ? QStringList() : QStringList{known.owner} + known.admins + known.members;
}

QStringList CPGroup::bans() const
{
    const CPGroupInfo known = info();
    return !known.owner.isEmpty() && known.owner == account() ? known.bans : QStringList();
}

std::optional<CPGroupOccupant> CPGroup::occupantWithUsername(const QString &username) const
{
    const CPGroupOccupantMap known = info().occupants;
    return known.contains(username) ? std::optional(CPGroupOccupant{username, known[username]}) : std::nullopt;
}
