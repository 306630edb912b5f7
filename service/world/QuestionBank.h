#pragma once

#include "service/base/Store.h"

namespace service {

/// The questions of service/content/questions, written one file a subject. Clients receive them as question items:
/// a flat list of elements (title, options, answer, analysis), as HTML.
///
/// A written question has an "id", "type", "point" (a knowledge point of its subject), "difficulty", "title", and
/// either "options", "answer" and "analysis" or "parts", each of which has an id, a title and these three. In its texts
/// [[a|b]] is a fraction, √[a] a root and ____ a blank.
class QuestionBank
{
public:
    explicit QuestionBank(const Store &store) : store(store) {}

    /// The written question; a part is found by its own id too. Empty when there is none.
    QJsonObject question(const QString &id) const;

    /// The question as clients receive it. For an unknown id it says so, as the service does.
    QJsonObject item(const QString &id, const Person *reader = nullptr) const;
    QJsonArray items(const QStringList &ids, const Person *reader = nullptr) const;

    /// The question as lines of plain text.
    QStringList printed(const QString &id) const;

    /// The ids of a subject's questions: those of the point or chapter when it has any, else all of them.
    QStringList idsOf(const QString &subject, const QString &topic = {}) const;
    QString pointName(const QString &id) const;

private:
    const QMap<QString, QJsonObject> &all() const;
    QString pathOf(const QString &subject, const QString &point) const;

    const Store &store;
    mutable QMap<QString, QJsonObject> questions;
};

}
