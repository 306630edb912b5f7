#pragma once

#include <QVariant>

/// The text that screens make of a value in a reply: a number gives its digits, a missing value "(null)" and a null
/// "<null>". So a key that is missing can count as filled in; where that is wrong, use QVariant::toString().
QString textForm(const QVariant &value);

/// The whole number that a value begins with, whether it came as a number or as a text: 12.7 and "12.7分" give 12.
/// What begins with none gives 0.
qint64 integerForm(const QVariant &value);
