#pragma once

#include <array>
#include <atomic>
#include <charconv>
#include <concepts>
#include <cstdint>
#include <mutex>
#include <string_view>
#include <type_traits>

enum class LogLevel { Nothing = -1, Error, Warn, Info, State, Func };

/// The log of the classroom engine: one line an event on standard error, from any thread. Write with UC_LOG and
/// UC_CHECK below.
class CLogWrapper
{
    static constexpr std::size_t longestText = 4032;

public:
    /// Puts one line together on the stack; what does not fit is cut.
    class CRecorder
    {
    public:
        CRecorder &operator<<(std::string_view text);
        CRecorder &operator<<(const char *text) { return text ? *this << std::string_view(text) : *this; }
        CRecorder &operator<<(char letter) { return *this << std::string_view(&letter, 1); }
        /// An address: "0x" and hexadecimal digits.
        CRecorder &operator<<(const void *address);

        template <class Number>
        requires std::integral<Number> || std::is_enum_v<Number> CRecorder &operator<<(Number number)
        {
            if constexpr (std::is_enum_v<Number>) {
                return *this << std::underlying_type_t<Number>(number);
            } else {
                std::array<char, 24> digits;
                const auto end = std::to_chars(digits.begin(), digits.end(), +number).ptr;
                return *this << std::string_view(digits.begin(), end);
            }
        }

        [[nodiscard]] std::string_view text() const { return {buffer.data(), length}; }

    private:
        std::array<char, longestText> buffer;
        std::size_t length = 0;
    };

    static CLogWrapper &Instance();

    /// Lines above this level are dropped.
    void SetLogLevel(LogLevel most) { maximum = most; }
    [[nodiscard]] bool IsWanted(LogLevel level) const { return level <= maximum; }

    void WriteLog(LogLevel level, std::string_view text);
    void WriteLog(LogLevel level, CRecorder &line, const char *file, int number);
    void AssertFailed(const char *expression, const char *file, int number);

private:
    CLogWrapper() = default;

    std::atomic<LogLevel> maximum = LogLevel::Func;
    std::mutex mutex;
};

/// UC_LOG(Info, "CUdpPort::Open, fd=" << fd << " this=" << this);
#define UC_LOG(level, line)                                                                                            \
    do {                                                                                                               \
        if (CLogWrapper::Instance().IsWanted(LogLevel::level)) {                                                       \
            CLogWrapper::CRecorder ucRecorder;                                                                         \
            ucRecorder << line;                                                                                        \
            CLogWrapper::Instance().WriteLog(LogLevel::level, ucRecorder, __FILE__, __LINE__);                         \
        }                                                                                                              \
    } while (false)

/// UC_CHECK(sink, UC_ERROR_INVALID_ARGUMENT); logs a condition that does not hold and leaves the function with the
/// answer. Nothing stops the process.
#define UC_CHECK(condition, answer)                                                                                    \
    do {                                                                                                               \
        if (!(condition)) {                                                                                            \
            CLogWrapper::Instance().AssertFailed(#condition, __FILE__, __LINE__);                                      \
            return answer;                                                                                             \
        }                                                                                                              \
    } while (false)
