#pragma once

#include "classroom/base/DataPackage.h"

#include <cstdint>
#include <string>
#include <string_view>

/// Where a download grows: at the end of a file or, without a path, in memory.
class DownloadTarget
{
public:
    explicit DownloadTarget(std::string path = {}) : path(std::move(path)) {}

    [[nodiscard]] std::uint64_t GetSize() const;
    /// False when not every byte is safe.
    [[nodiscard]] bool Append(std::string_view bytes);
    void Remove();
    const CDataPackage &GetData() const { return data; }

private:
    std::string path;
    CDataPackage data;
};
