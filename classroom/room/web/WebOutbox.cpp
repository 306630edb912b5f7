#include "classroom/room/web/WebOutbox.h"

#include <utility>

namespace {

constexpr std::array endTags{"</confStatusReport>", "</confRecordReport>", "</qaAnswer>", "</tkCreation>"};

std::optional<WebJob> takeFirst(std::deque<WebJob> &queue)
{
    if (queue.empty())
        return std::nullopt;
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
    std::optional<WebJob> job;
    (void)((job = takeFirst(questions)) || (job = Take(Status)) || (job = Take(Record)) || (job = Take(Answers))
           || (job = takeFirst(messages)) || (job = takeFirst(gets)) || (job = Take(Creation)));
    return job;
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
