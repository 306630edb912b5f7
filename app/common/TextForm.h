#pragma once

#include <QVariant>

/// The text that screens make of a value in a reply: a number gives its digits, a missing value "(null)" and a null
/// "<null>". So a key that is missing can count as filled in; where that is wrong, use QVariant::toString().
QString textForm(const QVariant &value);
