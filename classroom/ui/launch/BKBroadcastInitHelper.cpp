#include "classroom/ui/launch/BKBroadcastInitHelper.h"

#include "classroom/base/LogWrapper.h"
#include "classroom/ui/launch/WebPost.h"
#include "platform/base/UserDefaults.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QPointer>
#include <QRegularExpression>

namespace {

enum Role { Organizer = 3, Panelist = 4, Trainee = 7, Attendee = 8 };

qint64 integerOf(const QJsonValue &value) { return value.toVariant().toLongLong(); }

// On one line: a line break in a nickname would add lines of its own to the launch text.
QString textOf(const QJsonValue &value, const QString &absent = "(null)")
{
    static const QRegularExpression breaks(R"([\x{0}\r\n\t\x{b}])");
    return value.isUndefined() || value.isNull() ? absent : value.toVariant().toString().remove(breaks);
}

bool isYes(const QJsonValue &value)
{
    const QString text = textOf(value, {}).trimmed().toLower();
    return text.startsWith('t') || text.startsWith('y') || text.toLongLong() != 0;
}

// The service breaks lines also within its texts, which JSON does not allow.
QJsonObject parse(QByteArray body)
{
    return QJsonDocument::fromJson(
               body.removeIf([](char c) { return c == '\r' || c == '\n' || c == '\t' || c == '\v'; }))
        .object();
}

BKConnectResult failureOf(const QList<qint64> &results)
{
    using enum BKConnectResult;
    for (const auto &[result, code] : {std::pair{5, LoginFailed}, {2, WrongUser}, {3, WrongRoomNumber}})
        if (results.contains(result))
            return code;
    if (results.count(4) == results.size())
        return WrongWatchword;
    if (results.contains(10))
        return ThirdTokenError;
    if (results.size() == 3)
        UC_LOG(Warn, "未知错误： " << results[1] << ", " << results[0] << ", " << results[2]);
    return UnknownError;
}

}

BKBroadcastInitHelper::BKBroadcastInitHelper(BKConnectInfo info, QObject *parent)
    : QObject(parent), info(std::move(info))
{
}

void BKBroadcastInitHelper::ask(const QString &page, const Fields &fields, std::function<void(const Reply &)> done)
{
    const QString service = info.serviceType == BKConnectInfo::Training ? "training" : "webcast";
    QByteArrayList pairs;
    for (const auto &[name, value] : fields)
        pairs << name.toUtf8() + '=' + QUrl::toPercentEncoding(value, ":");
    WebPost{QUrl("http://" + info.domain + '/' + service + "/site/" + page + '?'), pairs.join('&')}.send(
        this, [done](const WebPost::Answer &answer) { done(answer.status ? Reply(parse(answer.body)) : Reply()); });
}

void BKBroadcastInitHelper::fetchBroadcastInitParamWithRoomNumber(const QString &number)
{
    ask("accessInfo", {{"number", number}, {"domain", info.domain}}, [this](const Reply &reply) { lookedUp(reply); });
}

void BKBroadcastInitHelper::lookedUp(const Reply &reply)
{
    using enum BKConnectResult;
    if (!reply)
        return emit didFailwithError(NetworkError);
    const QJsonValue result = reply->value("result");
    if (integerOf(result) != 1)
        return emit didFailwithError(!result.isUndefined() && integerOf(result) == 0 ? RoomNotFound : UnknownError);
    if (info.nickCheckFlag && info.nickName.isEmpty())
        return tellWhatTheRoomAsks(*reply);
    fetchBroadcastInitParamWithWebcastID(textOf(reply->value("webcastId")));
    UserDefaults::standard().set("BKWebcastID", reply->value("webcastId").toVariant());
}

void BKBroadcastInitHelper::tellWhatTheRoomAsks(const QJsonObject &room)
{
    using enum BKConnectResult;
    UserDefaults::standard().set("BroadcastName", room["subject"].toVariant());
    const QPointer alive(this);
    if (integerOf(room["login"]) == 1)
        emit didFailwithError(NeedsLogin);
    else if (integerOf(room["liveEnable"]) == 1)
        return emit didFailwithError(LiveEnabled);
    if (alive)
        emit didFailwithError(integerOf(room["watchword"]) == 1 ? NeedsWatchword : NeedsNickname);
}

void BKBroadcastInitHelper::fetchBroadcastInitParamWithWebcastID(const QString &webcastID)
{
    const int attendee = info.serviceType == BKConnectInfo::Training ? Trainee : Attendee;
    QList<int> roles{Organizer, attendee, Panelist}; // the first that succeeds counts, whichever answers first
    if (info.joinPermission != BKConnectInfo::AnyRole)
        roles = {info.joinPermission == BKConnectInfo::OrganizerOnly ? int(Organizer) : attendee};

    const auto replies = std::make_shared<QMap<qsizetype, Reply>>();
    for (qsizetype i = 0; i < roles.size(); ++i) {
        Fields fields{{"login", info.loginName}, {"password", info.loginPassword}, {"watchword", info.watchPassword},
                      {"webcastId", webcastID},  {"nickName", info.nickName},      {"role", QString::number(roles[i])}};
        if (!info.oldVersion)
            fields.append({"k", info.thirdToken});
        ask(info.oldVersion ? "loginInfo" : "loginInfoEnhanced", fields, [=, this](const Reply &reply) {
            replies->insert(i, reply);
            if (replies->size() == roles.size())
                loggedIn(roles, replies->values());
        });
    }
}

void BKBroadcastInitHelper::loggedIn(const QList<int> &roles, const QList<Reply> &replies)
{
    QList<qint64> results;
    for (const Reply &reply : replies)
        results << (reply ? integerOf(reply->value("result")) : 0);
    const qsizetype best = results.indexOf(1);
    if (best < 0)
        return emit didFailwithError(replies.contains(Reply()) ? BKConnectResult::NetworkError : failureOf(results));

    const QJsonObject &login = *replies[best];
    mFetchSuccessRole = roles[best] == Trainee ? Attendee : roles[best];
    if (login.contains("clientApi"))
        return emit didReceiveDic(generateDicFrom(login));
    keepForDiagnosis(login);
    emit didReceiveResult(generateParamsStringFromDictionary(login));
}

QString BKBroadcastInitHelper::userID(const QJsonObject &login) const
{
    const bool custom = info.customUserID && (!info.needsValidateCustomUserID || *info.customUserID > 1'000'000'000);
    return custom ? QString::number(*info.customUserID) : textOf(login["userId"]);
}

QVariantMap BKBroadcastInitHelper::generateDicFrom(const QJsonObject &login) const
{
    return {{"clientApi", textOf(login["clientApi"], {})},
            {"userId", userID(login).toLongLong()},
            {"webcastId", textOf(login["webcastId"], {})},
            {"siteId", integerOf(login["siteId"])}};
}

void BKBroadcastInitHelper::keepForDiagnosis(const QJsonObject &login) const
{
    UserDefaults &settings = UserDefaults::standard();
    for (const auto &[key, name] : {std::pair{"userId", "userId"},
                                    {"userName", "nickName"},
                                    {"confId", "webcastId"},
                                    {"confSiteId", "siteId"},
                                    {"confName", "webcastSubject"},
                                    {"confSiteName", "webUrl"}})
        settings.set(key, login[name].toVariant());
    settings.set("userRole", QString::number(mFetchSuccessRole));
    settings.set("diagnoseUploadUrl", login["mainIDC"]["diagnoseUploadUrl"].toVariant());
}

QString BKBroadcastInitHelper::generateParamsStringFromDictionary(const QJsonObject &login) const
{
    const QJsonValue mainIDC = login["mainIDC"];
    const QJsonArray centres = login["array"].toArray();
    QStringList lines{
        "ServiceType=" + QString::number(integerOf(login["servicetype"])),
        "ALBAddress=" + textOf(login["ablServer"]),
        "ALBAddress2=",
        "IPBelong=" + QString::number(integerOf(login["ipowner"])),
        "ConfID=" + textOf(login["webcastId"]),
        "GlobalUserID=" + userID(login),
        "OwnerSiteID=" + textOf(login["siteId"]),
        "UserName=" + textOf(login["nickName"]),
        "UserRole=" + QString::number(mFetchSuccessRole),
        "UserPri=0",
        "webApiUrl=" + textOf(login["webUrl"]),
        "needPing=" + QString::number(isYes(login["isNeedVisitALB"])),
        "idcId=" + textOf(mainIDC["id"]),
        "IDCId_Top=" + textOf(mainIDC["code"]),
        "UserInfo=userInfo",
        "eventUrl=" + textOf(login["webUrl"]),
        "InvisibleUser=",
        "IsBranding=",
        "DiagnoseUploadUrl=" + textOf(mainIDC["diagnoseUploadUrl"], {}),
        "ClassType=",
        "[IDC]",
        "count=" + QString::number(centres.size()),
    };
    for (int count = 0; const QJsonValue centre : centres) {
        const QString number = QString::number(++count) + '=';
        lines << "url" + number + textOf(centre["pingUrl"]) << "id" + number + textOf(centre["code"])
              << "type" + number + textOf(centre["supported"], "3") << "name" + number + textOf(centre["description"]);
    }
    if (login.contains("confPassword")) // of this participant alone
        lines.prepend("ConfPassword=" + textOf(login["confPassword"]));
    return lines.join('\n') + '\n';
}
