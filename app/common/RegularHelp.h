#pragma once

#include <QString>

/// Checks of what a student types, before the service is asked.
namespace RegularHelp {

bool validateUserAge(const QString &text);
bool validateUserEmail(const QString &text); ///< an address somewhere in the text
bool validateUserPhone(const QString &text);
bool validatePassword(const QString &text);       ///< 6 to 20 letters and digits
bool validatePositiveNumber(const QString &text); ///< at most two decimals
bool validateMoney(const QString &text);
bool isChinese(const QString &text);

}
