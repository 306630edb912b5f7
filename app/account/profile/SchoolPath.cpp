/*
 * Stores the picked or typed school in the settings, announces it, and then either uploads it for
 * the prompt or goes back to the profile.
 */
#include "app/account/profile/SchoolPath.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/session/Notifications.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Steps.h"
#include "platform/ui/screens/ViewController.h"

void SchoolPath::finish(ViewController &step, const QString &school, qint64 unit_id) const
{
    settings().set(keys::school, school);
    // The area ids and the school id are written together or not at all, so a school without a
    // full path leaves the stored ids untouched.
    if (provinceId && cityId && countyId) {
        settings().set(keys::province, provinceId);
        settings().set(keys::city, cityId);
        settings().set(keys::county, countyId);
        settings().set(keys::unit_id, unit_id);
    }
    // The profile's handler reads keys::school, which the school step removes in viewRemoved(), so
    // this must follow the set above and precede going back.
    emit Notifications::instance().chooseSchool();
    const auto uploaded = [&step](const Reply &) {
        settings().set(keys::school_s, true);
        goBackTo(0, step);
        hints::showSuccess("学校填写成功");
    };
    if (reg)
        api().editunit_tWithSchool_t(school, provinceId, cityId, countyId, unit_id,
                                     waitingForYes("学校上传中...", &step, uploaded));
    else
        goBackTo(1, step);
}
