#pragma once

#include <QVariant>

/// A classic book of the service's list, and its copy on this machine.
struct Book {
    static Book initWithItem(const QVariantMap &item);

    /// Where the copy is kept; empty when the id is no name for a file.
    QString path() const;

    /// A file that no finished download vouches for is a broken one, and is deleted here.
    bool checkDownloaded() const;
    void setDownloaded(bool isDownloaded) const;

    QString id;
    QString img_url;
    QString source_name;
    QString author;
    QString file_size;
    QString create_time;
    QString source_path;
};
