#include "classroom/net/http/DownloadTarget.h"

#include "classroom/base/LogWrapper.h"

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <fstream>

std::uint64_t DownloadTarget::GetSize() const
{
    if (path.empty())
        return data.GetPackageLength();
    std::error_code missing;
    const std::uintmax_t size = std::filesystem::file_size(path, missing);
    return missing ? 0 : size;
}

bool DownloadTarget::Append(std::string_view bytes)
{
    if (path.empty()) {
        data.Append(CDataPackage(bytes));
        return true;
    }
    std::ofstream file(path, std::ios::binary | std::ios::app);
    file.write(bytes.data(), std::streamsize(bytes.size()));
    file.close();
    if (!file)
        UC_LOG(Error, "DownloadTarget::Append, can't write the file:" << path << ", reason=" << std::strerror(errno));
    return bool(file);
}

void DownloadTarget::Remove()
{
    data = {};
    std::error_code failed;
    // A file that we may write but not remove must not keep its old bytes in front of the new ones.
    if (std::filesystem::is_regular_file(path, failed) && !std::filesystem::remove(path, failed))
        std::filesystem::resize_file(path, 0, failed);
}
