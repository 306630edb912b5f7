#include "app/homework/classics/Book.h"

#include "app/common/VUDFileHelper.h"
#include "app/homework/papers/FileDownload.h"
#include "platform/base/Folders.h"

#include <QRegularExpression>

namespace {

// No other setting is named by a number; any other id, "token" for one, is set apart from them.
QString flagOf(const QString &id)
{
    static const QRegularExpression number(R"(\A\d+\z)");
    return number.match(id).hasMatch() ? id : "book." + id;
}

}

Book Book::initWithItem(const QVariantMap &item)
{
    const auto value = [&](const char *key) { return item[key].toString(); };
    return {value("id"),        value("img_url"),     value("source_name"), value("author"),
            value("file_size"), value("create_time"), value("source_path")};
}

QString Book::path() const { return folders::isPlainName(id) ? FileDownload::pathOf(id + ".pdf") : QString(); }

bool Book::checkDownloaded() const
{
    if (!QFile::exists(path()))
        return false;
    if (settings().boolean(flagOf(id)))
        return true;
    QFile::remove(path());
    return false;
}

void Book::setDownloaded(bool isDownloaded) const
{
    settings().set(flagOf(id), isDownloaded);
    settings().synchronize();
}
