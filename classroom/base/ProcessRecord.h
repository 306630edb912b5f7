#pragma once

#include <string>

/// Notes in a file of its own that the process runs and, at the end, that it came to an end. People who look into a
/// crash tell from it which process it was and whether it left in good order.
class ProcessRecord
{
public:
    explicit ProcessRecord(const std::string &path);
    ~ProcessRecord();
    ProcessRecord(const ProcessRecord &) = delete;
    ProcessRecord &operator=(const ProcessRecord &) = delete;

private:
    int file = -1;
};
