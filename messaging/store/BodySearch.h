#pragma once

#include <QRegularExpression>

/// Finds what a person looks for in the stored bodies of a message: in the words of a text and the address of a place,
/// in any letter case. What is looked for may be a regular expression; what is none is taken as it stands.
class BodySearch
{
public:
    explicit BodySearch(const QString &criteria);

    /// For LIKE with the escape '\': rules out most messages without taking their bodies apart.
    QString pattern() const { return like; }

    [[nodiscard]] bool matches(const QString &storedBodies) const;

private:
    bool finds(const QString &text) const { return expression.match(text).hasMatch(); }

    QRegularExpression expression;
    QString like = "%";
};
