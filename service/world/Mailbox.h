#pragma once

#include <QMap>
#include <QString>

namespace service {

/// The codes sent to phones and e-mail addresses. Nothing leaves this machine: the person trying the service reads them
/// on its console and on its page.
class Mailbox
{
public:
    /// Sends a new code and returns the token that belongs to it.
    QString send(const QString &receiver);

    /// A code is good once, for the receiver it was sent to. Five wrong guesses end it.
    [[nodiscard]] bool accept(const QString &receiver, const QString &code);
    [[nodiscard]] bool accept(const QString &receiver, const QString &code, const QString &token);

    QString lastCode(const QString &receiver) const { return letters.value(receiver).code; }
    QStringList receivers() const { return letters.keys(); }

private:
    struct Letter {
        QString code, token;
        int guesses = 0;
    };
    QMap<QString, Letter> letters;
};

}
