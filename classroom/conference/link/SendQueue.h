#pragma once

#include "classroom/base/DataPackage.h"
#include "classroom/base/LogWrapper.h"

#include <deque>

/// Packages that wait for a link, in order. There is room for minutes of commands, but not for ever more.
class SendQueue
{
public:
    struct Entry {
        CDataPackage package;
        std::uint32_t flags = 0;
    };

    /// UC_ERROR_INSUFFICIENT when it is full.
    int Push(const CDataPackage &package, std::uint32_t flags)
    {
        UC_CHECK(weight < capacity, UC_ERROR_INSUFFICIENT);
        weight += WeightOf(entries.emplace_back(Entry{package, flags}));
        return UC_OK;
    }

    void Erase(std::size_t place)
    {
        weight -= WeightOf(entries[place]);
        entries.erase(entries.begin() + std::ptrdiff_t(place));
    }

    [[nodiscard]] const Entry &front() const { return entries.front(); }
    [[nodiscard]] std::size_t size() const { return entries.size(); }
    [[nodiscard]] bool empty() const { return entries.empty(); }

private:
    static constexpr std::size_t capacity = 32 << 20;
    static std::size_t WeightOf(const Entry &entry) { return entry.package.GetPackageLength() + 128; }

    std::deque<Entry> entries;
    std::size_t weight = 0;
};
