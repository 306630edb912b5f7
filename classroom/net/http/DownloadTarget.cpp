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
    std::error_code missing;
    if (!path.empty())
        std::filesystem::remove(path, missing);
}
