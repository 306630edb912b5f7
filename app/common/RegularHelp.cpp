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

// Without marks that nobody sees, and narrow where an input method has written broad letters and digits.
QString plain(const QString &written)
{
    static const QRegularExpression marks(R"(\p{Cf}+)");
    return written.normalized(QString::NormalizationForm_KC).remove(marks);
}

}

QString accountOf(const QString &written)
{
    // Of several nobody knows which: one may have been pasted behind the one that stood there. With the plus sign of
    // another country it is no number of ours.
    static const QRegularExpression between(R"([^\w+]+)", QRegularExpression::UseUnicodePropertiesOption),
        number(R"(\A(?:\+?(?:00)?86)?(1[3-9][0-9]{9})\z)"),
        address(R"(\A(?:[^@]*[\s<>(),;:"])?([^\s<>(),;:"@]+@[\w-]+(?:\.[\w-]+)+)[^@]*\z)",
                QRegularExpression::UseUnicodePropertiesOption);
    const QString text = plain(written);
    for (const auto &match : {number.match(QString(text).remove(between)), address.match(text)})
        if (match.hasMatch())
            return match.captured(1);
    return written.trimmed();
}

QString codeOf(const QString &written)
{
    static const QRegularExpression between(R"(\W+)", QRegularExpression::UseUnicodePropertiesOption);
    return plain(written).remove(between);
}

QString amountOf(const QString &written)
{
    static const QRegularExpression signs(R"(\A[\s¥]+|[\s元]+\z|,(?=[0-9]{3}(?![0-9])))");
    return plain(written).replace("。", ".").remove(signs); // with the point that an input method may write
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

const char *faultOfPassword(const QString &refused)
{
    return refused.size() < 6 || refused.size() > 20 ? "请输入6~20位密码" : "密码应为6~20位字母或数字";
}

bool validatePositiveNumber(const QString &text) { return matches(text, R"(([1-9]\d*|0)(\.\d{1,2})?)"); }

bool validateMoney(const QString &text) { return matches(text, R"(([0-9]*[.])?[0-9]+)"); }

bool isChinese(const QString &text) { return matches(text, R"([\x{4e00}-\x{9fa5}]+)"); }

}
