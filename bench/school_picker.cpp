// The county step of the school picker over a file with a whole country's counties: from the tap to the drawn list,
// against reading the file alone, and the longest frame of a fling (aim: 16 ms).

#include "bench/compare.h"

#include "app/account/profile/AreaSteps.h"
#include "app/common/VUDFileHelper.h"
#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"
#include "platform/ui/lists/ListView.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Window.h"

#include <QApplication>
#include <QTemporaryDir>

namespace {

// City 1 has 500 counties and the other 339 have 10 each, 3,890 in all: the opened list is long,
// yet most of the file belongs to cities that are not shown.
constexpr int cities = 340, countiesOfCity = 10, countiesOfFirst = 500;
constexpr int speed = 120; // points a frame

QVariantMap countiesByCity()
{
    QVariantMap all;
    for (int city = 1; city <= cities; ++city) {
        QVariantList counties;
        for (int county = 0; county < (city == 1 ? countiesOfFirst : countiesOfCity); ++county)
            counties.append(QVariantMap{{"region_id", county}, {"region_name", QString("第%1区").arg(county)}});
        all[QString::number(city)] = counties;
    }
    return all;
}

}

int main(int argc, char **argv)
{
    QApplication application(argc, argv);
    // Static, so that the folder is deleted only after main's locals, the window among them, are
    // gone.
    static const QTemporaryDir home;
    folders::setRoot(home.path());
    const QString file = VUDFileHelper::filePath("CountyList.plist");
    if (!propertylist::write(file, countiesByCity()))
        return 1;
    VUDFileHelper::userDefaults().set("BolCountyList", true);

    Window window;
    auto *stack = new NavigationController(new ViewController);
    window.setRoot(stack);
    window.show();
    const auto open = [stack] {
        // Pushed without animation, and the waiting events are handled at once, so that the
        // measured time takes in their work too. Each run leaves its screen on the stack; top()
        // below is therefore the last one opened.
        stack->push(new AddCountyViewController({.cityId = 1}), false);
        QCoreApplication::processEvents();
    };
    compare("open the counties", open, [&] { (void)propertylist::read(file); });

    auto *list = stack->top()->findChild<ListView *>();
    double longest = 0;
    // Each step stands for one frame, a scroll and the events it causes. A last offset of 1,200
    // would give ten frames, at 0 to 1,080.
    for (int offset = 0; offset < list->lastOffset(); offset += speed)
        longest = std::max(longest, seconds([&] {
                               list->scrollToOffset(offset, false);
                               QCoreApplication::processEvents();
                           }));
    std::printf("longest frame of a fling over %d rows: %.2f ms\n", list->rowCount(), longest * 1000);
}
