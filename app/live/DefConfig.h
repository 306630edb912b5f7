#pragma once

#include "platform/base/UserDefaults.h"

/// The stream addresses that the list hands to the player and to the publisher. They outlive the run; one that was
/// never stored is a null text.
class DefConfig
{
public:
    static DefConfig sharedInstance() { return {}; }

    void putPlayUrl(const QString &address) { put("playUrl", address); }
    void putPublishUrl(const QString &address) { put("publishUrl", address); }
    QString getPlayUrl() const { return defaults.text("playUrl"); }
    QString getPublishUrl() const { return defaults.text("publishUrl"); }

private:
    void put(const QString &key, const QString &address)
    {
        defaults.set(key, address.isNull() ? QString("") : address);
        defaults.synchronize();
    }

    UserDefaults &defaults = UserDefaults::standard();
};
