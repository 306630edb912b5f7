#include "app/home/StartNotices.h"

#include "app/common/TextForm.h"
#include "app/common/VUDFileHelper.h"

#include <QCoreApplication>

namespace startnotices {
namespace {

bool isFilled(const QVariant &value) { return !textForm(value).isEmpty(); }

// News of a version is not for those who have it.
bool isOpen(const QVariantMap &notice)
{
    const QString version = textForm(notice["version_code"]);
    return textForm(notice["state"]).toInt() == 0
        && (version.isEmpty() || version != QCoreApplication::applicationVersion());
}

// The number of the notice that the day goes on with. A day is known by its number in the month.
int firstOf(QDate today)
{
    if (settings().integer(keys::currentDay) == today.day())
        return std::max(0, settings().text(keys::currentDayTime).toInt() + 1);
    settings().set(keys::currentDay, QString::number(today.day()));
    settings().set(keys::currentDayTime, "0");
    return 0;
}

}

Mode modeOf(const QVariantMap &notice)
{
    if (!isFilled(notice["url"]))
        return Mode::Version;
    if (isFilled(notice["share_content"].toMap()["head_img"]))
        return Mode::SharedPage;
    return isFilled(notice["version_code"]) ? Mode::Version : Mode::Page;
}

std::optional<QVariantMap> next(const QVariantList &all, bool mayShow, QDate today)
{
    // Packages for other phones are no news here, and have no number.
    QVariantList notices = all;
    notices.removeIf(
        [](const QVariant &notice) { return textForm(notice.toMap()["url"]).endsWith(".apk", Qt::CaseInsensitive); });
    const int first = firstOf(today);
    for (int index = first; mayShow && index < notices.size(); ++index) {
        const QVariantMap notice = notices[index].toMap();
        if (!isOpen(notice))
            continue;
        settings().set(keys::currentDayTime, QString::number(index));
        return notice;
    }
    return std::nullopt;
}

}
