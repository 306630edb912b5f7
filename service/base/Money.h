#pragma once

#include <QJsonValue>

#include <optional>

namespace service {

/// An amount, counted in whole fen. Records and replies carry it as a text of yuan: "-7.50".
struct Money {
    qint64 fen = 0;

    /// Nothing unless the whole text is an amount with at most two decimals.
    static std::optional<Money> parse(const QString &yuan);
    /// What a record holds; no money when it holds none.
    static Money of(const QJsonValue &yuan);
    QString text() const;

    Money operator-() const { return {-fen}; }
    Money operator+(Money other) const { return {fen + other.fen}; }
    Money operator*(qint64 times) const { return {fen * times}; }
    auto operator<=>(const Money &) const = default;
};

}
