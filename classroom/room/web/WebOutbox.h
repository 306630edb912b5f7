#pragma once

#include <array>
#include <deque>
#include <optional>
#include <string>

struct WebJob {
    enum Kind { Question, Message, Other };

    Kind kind = Other;
    std::string id{}, path{}, body{};
    int attempts = 0;
};

/// What waits for the web service, and the order in which it goes.
class WebOutbox
{
public:
    enum Report { Status, Record, Answers, Creation };

    /// Reports of one kind are sent as one document, which begins as the first of them says.
    void Append(Report report, const std::string &beginning, const std::string &entry);
    [[nodiscard]] std::optional<WebJob> Take();
    /// All of it, a line each.
    [[nodiscard]] std::string Describe() const;

    std::deque<WebJob> questions, messages, gets;
    std::array<std::string, 4> reports;

private:
    [[nodiscard]] std::optional<WebJob> Take(Report report);
};
