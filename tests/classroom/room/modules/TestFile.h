#pragma once

#include <gtest/gtest.h>

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <sstream>

/// A file in a folder of its own. The bytes of two of one size are the same, and no two blocks are alike.
class TestFile
{
public:
    explicit TestFile(const std::string &name, std::size_t size = 0)
        : folder(testing::TempDir() + "files" + std::to_string(getpid()) + name), path(folder + '/' + name)
    {
        std::filesystem::create_directory(folder);
        std::ofstream(path) << bytes(size);
    }
    ~TestFile() { std::filesystem::remove_all(folder); }

    [[nodiscard]] bool isWhole(std::size_t size) const
    {
        return (std::ostringstream() << std::ifstream(path).rdbuf()).str() == bytes(size);
    }

    const std::string folder, path;

private:
    static std::string bytes(std::size_t size)
    {
        std::string text;
        for (std::size_t line = 0; text.size() < size; ++line)
            text += std::to_string(line) + std::string(200, '.');
        return text.substr(0, size);
    }
};
