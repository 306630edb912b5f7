#pragma once

#include <QString>

class ViewController;

/// What the steps of the school picker hand on to each other: who asked, and the areas chosen so far.
struct SchoolPath {
    bool reg = false; // the prompt for a missing school asked, not the profile
    qint64 provinceId = 0;
    qint64 cityId = 0;
    qint64 countyId = 0;

    /// Ends the picker with a school, which has no id when the student typed it. For the prompt it is sent to the
    /// service at once; the profile hears of it by the notification chooseSchool, and sends it when it is saved.
    void finish(ViewController &step, const QString &school, qint64 unit_id) const;
};
