#pragma once

#include "messaging/util/Shared.h"

#include <QString>

/// The account that is signing in or signed in.
struct CPLoginInfo {
    QString username;
    QString password;
    QString token;
};

/// What the engine knows while it runs: the application key and the account that is signed in.
class CPConfigManager
{
public:
    static CPConfigManager &shareManager();

    Shared<QString> appkey;
    Shared<CPLoginInfo> loginInfo;

    /// Empty when nobody is signed in.
    QString loginAccount() const { return loginInfo().username; }
};
