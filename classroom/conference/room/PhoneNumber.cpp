/*
 * Derives a user id, a display name and a log text from a telephone number.
 */
#include "classroom/conference/room/PhoneNumber.h"

#include <charconv>

std::uint64_t UserIdOfPhoneNumber(const std::string &number)
{
    std::string digits = number;
    std::erase_if(digits, [](char letter) { return letter < '0' || letter > '9'; });
    std::int64_t id = 0; // stays when they are too many
    std::from_chars(digits.data(), digits.data() + digits.size(), id);
    return std::uint64_t(id);
}

std::string NameOfPhoneNumber(std::string number)
{
    // Characters are counted, not digits; at the least length of nine, the first and the last four
    // stay readable.
    return number.size() < 9 ? number : number.replace(number.size() - 8, 4, "****");
}

std::string MaskPhoneNumber(const std::string &number)
{
    return number.size() < 6 ? "***" : "***" + number.substr(number.size() - 2);
}
