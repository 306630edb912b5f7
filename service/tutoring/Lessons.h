#pragma once

#include "service/tutoring/Lesson.h"

namespace service {

/// Each student's latest lesson.
class Lessons
{
public:
    Lessons(Store &store, TutoringChannel &channel) : school{store, channel} {}

    /// Null for a student who has not asked.
    Lesson *of(const QString &uid) const
    {
        const auto found = lessons.find(uid);
        return found == lessons.end() ? nullptr : found->second.get();
    }

    /// The one before is paid first, if it was left open.
    Lesson &begin(const QString &uid)
    {
        if (Lesson *before = of(uid); before && before->isRunning())
            before->settle();
        school.channel.forget(uid);
        return *(lessons[uid] = std::make_unique<Lesson>(school, uid));
    }

    /// A message by hand. It takes the place of the search for a teacher.
    void tell(const QString &uid, const QJsonObject &message)
    {
        if (Lesson *lesson = of(uid); lesson && lesson->isSeeking())
            lesson->withdraw();
        school.channel.send(uid, message);
    }

    School school;

private:
    std::map<QString, std::unique_ptr<Lesson>> lessons;
};

}
