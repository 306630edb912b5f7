#pragma once

#include "messaging/base/CPError.h"
#include "messaging/base/Shared.h"
#include "messaging/config/CPSDKConfigModel.h"
#include "messaging/config/ServerDiscovery.h"
#include "messaging/config/SettingsFile.h"

#include <QDateTime>

#include <stop_token>

/// What the engine knows while it runs: its configuration, its servers and the account that is signing in or signed in.
/// Any thread may ask.
class CPConfigManager
{
public:
    static CPConfigManager &shareManager();

    Shared<CPSDKConfigModel> sdkConfig{CPSDKConfigModel::load()};
    ServerDiscovery servers;

    /// "organisation#application", and the same as part of a path.
    Shared<QString> appkey;
    QString urlAppkey() const { return appkey().replace('#', '/'); }
    Shared<QString> apnsCertName;

    Shared<CPLoginInfo> loginInfo;
    /// Empty when nobody is signed in.
    QString loginAccount() const { return loginInfo().username; }
    QString loginToken() const { return loginInfo().token; }
    /// The value of the "Authorization" header; empty without a token.
    QString restToken() const;

    /// Makes it the account that is there, with the token that its last login has left. False when there is none.
    bool takeAccount(const CPLoginInfo &given);

    /// Is stopped when the account that is there now is left: what still works for it gives up.
    std::stop_token session() const { return leaving().get_token(); }
    void endSession();
    /// The same for good.
    void endEverySession() { leaving().request_stop(); }

    /// When the login that is under way began, and when its link did; invalid while there is none.
    Shared<QDateTime> chatLoginBeginDate, imLoginBeginDate;

    /// Which version of its contact list the account has; kept in the settings file.
    QString rosterVersion() const { return settingsfile::loadRosterVersionForLoginAccount(loginAccount()); }
    void setRosterVersion(const QString &version) { settingsfile::updateRosterVersion(version, loginAccount()); }

    /// Fetches a REST token for the account of loginInfo and keeps it there and in the settings file.
    std::optional<CPError> fetchTokenFromServer();

private:
    Shared<std::stop_source> leaving;
};
