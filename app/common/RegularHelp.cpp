#include "app/common/RegularHelp.h"

#include <QRegularExpression>

namespace RegularHelp {
namespace {

bool contains(const QString &text, const QString &pattern)
{
    const auto options = QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption;
    return QRegularExpression(pattern, options).match(text).hasMatch();
}

bool matches(const QString &text, const QString &pattern)
{
    return contains(text, QRegularExpression::anchoredPattern(pattern));
}

}

bool validateUserAge(const QString &text) { return matches(text, R"([0-9]{1,2})"); }

bool validateUserEmail(const QString &text) { return contains(text, R"(\w+([-+.]\w+)*@\w+([-.]\w+)*\.\w+([-.]\w+)*)"); }

bool validateUserPhone(const QString &text) { return matches(text, R"(1[3-9][0-9]{9})"); }

bool validatePassword(const QString &text)
{
    // Without regard to case, "ſ" would be a letter of the Latin alphabet too.
    static const QRegularExpression rule(QRegularExpression::anchoredPattern("[a-zA-Z0-9]{6,20}"));
    return rule.match(text).hasMatch();
}

bool validatePositiveNumber(const QString &text) { return matches(text, R"(([1-9]\d*|0)(\.\d{1,2})?)"); }

bool validateMoney(const QString &text) { return matches(text, R"(([0-9]*[.])?[0-9]+)"); }

bool isChinese(const QString &text) { return matches(text, R"([\x{4e00}-\x{9fa5}]+)"); }

}
