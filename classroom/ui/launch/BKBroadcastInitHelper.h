#pragma once

#include "classroom/ui/launch/BKConnectInfo.h"

#include <QJsonObject>
#include <QObject>

/// Asks the classroom's web service what the engine needs to join a room: the room's number leads to its webcast, and
/// a login to the role that the user may have in it. One helper serves one attempt, and ends it with one result, or
/// with one or two failures. Deleting it drops the attempt.
class BKBroadcastInitHelper : public QObject
{
    Q_OBJECT

public:
    explicit BKBroadcastInitHelper(BKConnectInfo info, QObject *parent = nullptr);

    void fetchBroadcastInitParamWithRoomNumber(const QString &number);
    void fetchBroadcastInitParamWithWebcastID(const QString &webcastID);

signals:
    /// The launch text for the engine.
    void didReceiveResult(const QString &text);
    /// In its place, when the service names a client API: clientApi, userId, webcastId and siteId.
    void didReceiveDic(const QVariantMap &values);
    void didFailwithError(BKConnectResult code);

private:
    using Reply = std::optional<QJsonObject>; // none: the request failed without one
    using Fields = QList<std::pair<QString, QString>>;

    void ask(const QString &page, const Fields &fields, std::function<void(const Reply &)> done);
    void lookedUp(const Reply &reply);
    void tellWhatTheRoomAsks(const QJsonObject &room);
    void loggedIn(const QList<int> &roles, const QList<Reply> &replies);

    [[nodiscard]] QString userID(const QJsonObject &login) const;
    [[nodiscard]] QVariantMap generateDicFrom(const QJsonObject &login) const;
    [[nodiscard]] QString generateParamsStringFromDictionary(const QJsonObject &login) const;
    void keepForDiagnosis(const QJsonObject &login) const;

    const BKConnectInfo info;
    int mFetchSuccessRole = 0;
};
