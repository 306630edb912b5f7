#pragma once

#include <QString>
#include <QVariantMap>

/// The engine's static configuration: that of the deployment, as registration changed it.
struct CPSDKConfigModel {
    /// From the entries named CHIRPA_... of the deployment's configuration. A file that the service's own commands
    /// wrote into the Library folder goes before them.
    static CPSDKConfigModel load();

    /// Writes entries into that file, for the starts to come.
    [[nodiscard]] static bool keep(const QVariantMap &changed);

    /// Forgets what those commands wrote, and what registration changed.
    void cleanAndReinitConfig();

    /// Take over what a registration names: its options, or the parameters of a private server, which include them.
    /// An empty parameter changes nothing.
    void applyOptions(const QVariantMap &options);
    void applyParameters(const QVariantMap &parameters);
    /// Whoever has switched server discovery on or off since has the last word about it.
    void applyKeptIPAccess();

    /// Stands in for the application's own key when there is one.
    QString appkey;
    QString sdkVersion = "2.2.5";
    QString loginResource;

    /// The domains of the addresses of users, and of groups and chat rooms.
    QString chatDomain;
    QString groupDomain;
    /// The user "bot" has an address of its own.
    QString botAddress;
    /// The one user whose commands may change this configuration or fetch the logs; empty for nobody.
    QString serviceSender;

    /// Whether the servers come from server discovery, and where to ask for them.
    bool enableIPAccess = false;
    QString dnsAddress;
    QString dnsServerId;
    bool usingHttps = false;

    /// The servers without server discovery.
    QString apiAddress;
    QString imAddress;
    qint64 imPort = 0;

    bool usingSSL = false;
    /// A file of certificates that may vouch for the chat server, besides those that the system trusts.
    QString imAuthority;
    bool enableXMPPCompression = false;
    /// In seconds.
    qint64 pingIntervalWIFI = 0;
    qint64 pingIntervalWWAN = 0;

    bool enableConsoleLogger = false;

    /// For the application to read; the engine does not.
    bool enableDBEncryption = false;
    QString service;
};
