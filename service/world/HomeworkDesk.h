#pragma once

#include "service/world/World.h"

namespace service {

/// One homework of one student: what the teacher gave, what the student answered, and the correction.
///
/// Answers are kept as clients send them, one object a question. A teacher's marks written in the content come first;
/// where there are none, an answer is corrected by comparing it with the right one, some minutes after it was handed
/// in.
class HomeworkDesk
{
public:
    enum class State { Open, Draft, HandedIn, Corrected };

    HomeworkDesk(const World &world, Person &student, const QString &id);

    bool exists() const { return !homework.isEmpty(); }
    State state() const;
    void keep(const QJsonArray &answers, bool isFinal);

    QJsonObject listEntry() const;  ///< the row of the homework list
    QJsonArray questions() const;   ///< the question items alone, to answer them
    QJsonArray answers() const;     ///< every question item with its answer, to go on
    QJsonObject correction() const; ///< the same with the teacher's marks

private:
    QJsonValue published() const;
    QJsonObject answerTo(const QString &question) const;
    QJsonObject mark(const QString &question, const QJsonObject &answer) const;

    const World &world;
    Person &student;
    QJsonObject homework, work;
};

}
