#pragma once

#include <QStringList>

#include <stop_token>

/// An account's store and attachments as one archive in parts, made or taken apart in a working folder that lasts as
/// long as this object. Every step gives up when it is told to stop.
class BackupArchive
{
public:
    static constexpr qint64 partSize = 9 << 20;

    /// The purpose ends the name of the folder.
    BackupArchive(const QString &account, const QString &purpose, std::stop_token stop);
    ~BackupArchive();

    bool hasDatabase() const;
    /// The parts in their order; none when that fails.
    [[nodiscard]] QStringList pack();
    /// The archive itself if it is small enough.
    [[nodiscard]] QStringList split(const QString &archive);

    /// Where a part that is downloaded belongs.
    QString placeForPart(int number) const;
    [[nodiscard]] bool unpack(const QStringList &parts);
    /// Adds what was unpacked to the account's attachments and its open store. What is there stays.
    [[nodiscard]] bool import();

private:
    QString databaseName() const { return name + ".db"; }
    QString database() const;
    bool join(const QStringList &parts, const QString &archive) const;
    bool updateSaved(const QString &database) const;
    bool importAttachments() const;

    const QString account, name, folder;
    const std::stop_token stop;
};
