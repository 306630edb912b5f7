/*
 * Splits a request target at '?', '&' and '=' into a path and decoded query values, which are then
 * read as text or as numbers.
 */
#include "service/classroom/Web.h"

#include "classroom/base/TextUtils.h"

#include <algorithm>
#include <cstdlib>

namespace service::classroom {

namespace {

std::string formText(std::string_view field)
{
    std::string text(field);
    // Before the decoding, or a "%2B" would become a space too: "a+b%2Bc" gives "a b+c".
    std::ranges::replace(text, '+', ' ');
    return PercentDecode(text);
}

// Takes what stands before the separator off the text, and the separator too.
std::string_view takeUntil(std::string_view &text, char separator)
{
    const std::string_view first = text.substr(0, text.find(separator));
    // Without a separator `first` is the whole text, and the minimum keeps the removed prefix
    // within it.
    text.remove_prefix(std::min(first.size() + 1, text.size()));
    return first;
}

}

WebRequest::WebRequest(std::string_view target)
{
    path = takeUntil(target, '?');
    while (!target.empty()) {
        std::string_view field = takeUntil(target, '&');
        const std::string name = formText(takeUntil(field, '='));
        query[name] = formText(field);
    }
}

std::string WebRequest::text(const std::string &name) const
{
    const auto found = query.find(name);
    return found == query.end() ? "" : found->second;
}

std::uint64_t WebRequest::number(const std::string &name) const
{
    // Zero when the value is missing or does not start with a number.
    return std::strtoull(text(name).c_str(), nullptr, 10);
}

}
