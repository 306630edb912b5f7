#include "classroom/room/web/WebOutbox.h"

#include <utility>

namespace {

constexpr std::array endTags{"</confStatusReport>", "</confRecordReport>", "</qaAnswer>", "</tkCreation>"};

WebJob takeFirst(std::deque<WebJob> &queue)
{
    WebJob first = std::move(queue.front());
    queue.pop_front();
    return first;
}

} // namespace

void WebOutbox::Append(Report report, const std::string &beginning, const std::string &entry)
{
    reports[report] += reports[report].empty() ? beginning + entry : entry;
}

std::optional<WebJob> WebOutbox::Take(Report report)
{
    if (reports[report].empty())
        return std::nullopt;
    return WebJob{.body = std::exchange(reports[report], {}) + endTags[report]};
}

std::optional<WebJob> WebOutbox::Take()
{
    if (!questions.empty())
        return takeFirst(questions);
    for (const Report report : {Status, Record, Answers})
        if (!reports[report].empty())
            return Take(report);
    if (!messages.empty())
        return takeFirst(messages);
    if (!gets.empty())
        return takeFirst(gets);
    return Take(Creation);
}

std::string WebOutbox::Describe() const
{
    std::string lines;
    for (const Report report : {Status, Answers, Record})
        if (!reports[report].empty())
            lines += reports[report] + endTags[report] + '\n';
    for (const auto *queue : {&messages, &questions, &gets})
        for (const WebJob &job : *queue)
            lines += (job.body.empty() ? job.path : job.body) + '\n';
    return lines;
}
