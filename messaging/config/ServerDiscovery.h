#pragma once

#include "messaging/config/DiscoveryDocument.h"

#include <mutex>
#include <optional>

/// Knows which server to talk to. With server discovery on, the servers come from a document that a resolver hands out
/// and that is kept between runs; the engine works down a shuffled list of them. With it off, each type has the one
/// address of the configuration. Any thread but the window's may ask; an answer may take a fetch.
class ServerDiscovery
{
public:
    /// Where the document is kept, enciphered.
    static QString sdkDnsPath();

    [[nodiscard]] std::variant<CPHostModel, CPError> getHostWithType(ServerType type);

    /// Gives up the host in use, because it refuses us.
    [[nodiscard]] std::variant<CPHostModel, CPError> getNextHostWithType(ServerType type);

    /// From the resolvers, or from an address such as "https://192.0.2.7". One fetch at a time.
    std::optional<CPError> fetchHostsFromServer(const QString &address = {});

    /// Switches server discovery on or off.
    void setIsUseIp(bool isOn);

    /// The next question starts from the kept document again.
    void cleanAllServersHosts();

private:
    std::variant<CPHostModel, CPError> fixedHost(ServerType type) const;
    std::optional<CPHostModel> hostInUse(ServerType type);
    /// Those of the document, and last the configured one.
    QList<CPHostModel> resolvers();
    void checkDNS();
    void loadHostsFromLocal();
    QNetworkRequest requestFor(const QString &address, const CPHostModel &host);
    std::optional<CPError> fetch(const QNetworkRequest &request);
    std::optional<CPError> saveDnsFromXMLData(const QByteArray &xml);
    void apply(const DiscoveryDocument &document);

    std::mutex fetching;

    std::mutex lock;
    /// Of each type of server; the first is the one in use.
    std::array<QList<CPHostModel>, 3> hosts;
    QString xmlVersion;
    /// In seconds since 1970; 0 as long as there is no document.
    qint64 xmlOutTime = 0;
};
