#include "classroom/base/LogWrapper.h"

#include "classroom/base/ProcessRecord.h"

#include <pthread.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>

namespace {

constexpr std::array levelNames = {"ERROR", "WARN", "INFO", "STATE", "FUNC"};

} // namespace

CLogWrapper::CRecorder &CLogWrapper::CRecorder::operator<<(std::string_view text)
{
    length += text.copy(buffer.data() + length, buffer.size() - length);
    return *this;
}

CLogWrapper::CRecorder &CLogWrapper::CRecorder::operator<<(const void *address)
{
    std::array<char, 16> digits;
    const auto end = std::to_chars(digits.begin(), digits.end(), reinterpret_cast<std::uintptr_t>(address), 16).ptr;
    return *this << "0x" << std::string_view(digits.begin(), end);
}

CLogWrapper &CLogWrapper::Instance()
{
    // Never destroyed: other objects log while the process ends.
    static CLogWrapper &logger = *new CLogWrapper;
    static const ProcessRecord record("/tmp/brisko.log");
    return logger;
}

void CLogWrapper::WriteLog(LogLevel level, std::string_view text)
{
    if (!IsWanted(level))
        return;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    const std::time_t seconds = std::chrono::duration_cast<std::chrono::seconds>(now).count();
    const int milliseconds = int(std::chrono::duration_cast<std::chrono::milliseconds>(now).count() % 1000);
    std::tm local = {};
    localtime_r(&seconds, &local);

    std::array<char, longestText + 64> line;
    const int length =
        std::snprintf(line.data(), line.size(), "%02d:%02d:%02d.%03d t=%d %s: %.*s\n", local.tm_hour, local.tm_min,
                      local.tm_sec, milliseconds, int(pthread_self()), levelNames[std::size_t(level)],
                      int(std::min(text.size(), longestText)), text.data());
    const std::lock_guard guard(mutex);
    [[maybe_unused]] const auto written = write(STDERR_FILENO, line.data(), std::size_t(length));
}

void CLogWrapper::WriteLog(LogLevel level, CRecorder &line, const char *file, int number)
{
    line << " (" << file << ':' << number << ')';
    WriteLog(level, line.text());
}

void CLogWrapper::AssertFailed(const char *expression, const char *file, int number)
{
    CRecorder line;
    line << file << ':' << number << " Assert failed: " << expression;
    WriteLog(LogLevel::Error, line.text());
}
