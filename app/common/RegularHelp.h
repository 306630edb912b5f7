#pragma once

#include <QString>

/// What a student means by what he types or copies, and checks of it, before the service is asked.
namespace RegularHelp {

/// Who is meant: a mobile number without its country's code and whatever stands between its digits, an e-mail address
/// without whatever stands around it, or any other text without the blanks around it.
QString accountOf(const QString &written);
/// A code without whatever stands between its characters.
QString codeOf(const QString &written);
/// An amount of money without the signs around it and between its thousands.
QString amountOf(const QString &written);

bool validateUserAge(const QString &text);
bool validateUserEmail(const QString &text); ///< an address somewhere in the text
bool validateUserPhone(const QString &text);
bool validatePassword(const QString &text);          ///< 6 to 20 letters and digits
const char *faultOfPassword(const QString &refused); ///< in words for the student
bool validatePositiveNumber(const QString &text);    ///< at most two decimals
bool validateMoney(const QString &text);
bool isChinese(const QString &text);

}
