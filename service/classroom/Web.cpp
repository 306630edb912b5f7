#include "service/classroom/Web.h"

#include <charconv>
#include <cstdlib>

namespace service::classroom {

namespace {

std::string decoded(std::string_view text)
{
    std::string plain;
    for (std::size_t at = 0; at < text.size(); ++at) {
        unsigned char byte = text[at] == '+' ? ' ' : text[at];
        if (text[at] == '%' && at + 2 < text.size()) {
            std::from_chars(text.data() + at + 1, text.data() + at + 3, byte, 16);
            at += 2;
        }
        plain += char(byte);
    }
    return plain;
}

/// Takes what stands before the separator off the text, and the separator too.
std::string_view takeUntil(std::string_view &text, char separator)
{
    const std::string_view first = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(first.size() + 1, text.size()));
    return first;
}

}

WebRequest::WebRequest(std::string_view target)
{
    path = takeUntil(target, '?');
    while (!target.empty()) {
        std::string_view field = takeUntil(target, '&');
        const std::string name = decoded(takeUntil(field, '='));
        query[name] = decoded(field);
    }
}

std::string WebRequest::text(const std::string &name) const
{
    const auto found = query.find(name);
    return found == query.end() ? "" : found->second;
}

std::uint64_t WebRequest::number(const std::string &name) const
{
    return std::strtoull(text(name).c_str(), nullptr, 10);
}

}
