#include "app/common/VUDHardware.h"

#include <QRegularExpression>
#include <QSysInfo>

namespace VUDHardware {
namespace {

struct Model {
    const char *name;
    const char *identifiers; // a pattern
};

// A model's type is its place here, and the first that fits is taken.
constexpr Model models[] = {
    {"Unknow", ""},
    {"iPad 1G", "iPad1,1"},
    {"iPad 2", "iPad2,[1-4]"},
    {"iPad 3", "iPad3,[1-3]"},
    {"iPad 4", "iPad3,[4-6]"},
    {"iPad Air", "iPad4,[1-3]"},
    {"iPad Air 2", "iPad5,[34]"},
    {"iPad Mini 1G", "iPad2,[5-7]"},
    {"iPad Mini 2", "iPad4,[4-6]"},
    {"iPad Mini 3", "iPad4,[7-9]"},
    {"iPhone 2G", "iPhone1,1"},
    {"iPhone 3G", "iPhone1,2"},
    {"iPhone 3GS", "iPhone2,1"},
    {"iPhone 4", "iPhone3,[1-3]"},
    {"iPhone 4s", "iPhone4,1"},
    {"iPhone 5", "iPhone5,[12]"},
    {"iPhone 5c", "iPhone5,[34]"},
    {"iPhone 5s", "iPhone6,[12]"},
    {"iPhone 6", "iPhone7,2"},
    {"iPhone 6 Plus", "iPhone7,1"},
    {"iPod Touch 1G", "iPod1,1"},
    {"iPod Touch 2G", "iPod2,1"},
    {"iPod Touch 3G", "iPod3,1"},
    {"iPod Touch 4G", "iPod4,1"},
    {"iPod Touch 5G", "iPod5,1"},
    {"Apple TV 2G", "AppleTV2,1"},
    {"Apple TV 3G", "AppleTV3,[12]"},
    {"Simulator", "i386|x86_64"},
    {"Unknown iPhone", "iPhone.*"},
    {"Unknown iPod", "iPod.*"},
    {"Unknown iPad", "iPad.*"},
};

}

QString platform() { return QSysInfo::currentCpuArchitecture(); }

int platformType(const QString &identifier)
{
    for (int type = 0; type < std::ssize(models); ++type)
        if (identifier.contains(QRegularExpression(QRegularExpression::anchoredPattern(models[type].identifiers))))
            return type;
    return 0;
}

QString platformString(const QString &identifier) { return models[platformType(identifier)].name; }

}
