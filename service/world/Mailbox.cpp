#include "service/world/Mailbox.h"

#include <QRandomGenerator>
#include <QUuid>

#include <cstdio>

namespace service {

QString Mailbox::send(const QString &receiver)
{
    const QString code = QString::number(QRandomGenerator::system()->bounded(100000, 1000000));
    letters[receiver] = {code, QUuid::createUuid().toString(QUuid::Id128)};
    std::printf("Code for %s: %s\n", qPrintable(receiver), qPrintable(code));
    std::fflush(stdout);
    return letters[receiver].token;
}

bool Mailbox::accept(const QString &receiver, const QString &code)
{
    const auto letter = letters.find(receiver);
    if (letter == letters.end())
        return false;
    const bool isRight = letter->code == code;
    if (isRight || ++letter->guesses == 5)
        letters.erase(letter);
    return isRight;
}

bool Mailbox::accept(const QString &receiver, const QString &code, const QString &token)
{
    return letters.value(receiver).token == token && accept(receiver, code);
}

}
