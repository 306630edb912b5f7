#include "platform/base/UserDefaults.h"

#include "platform/base/Folders.h"
#include "platform/base/PropertyList.h"

#include <QCoreApplication>
#include <QFileInfo>
#include <QTimer>

UserDefaults::UserDefaults(const QString &path, QObject *parent) : QObject(parent), path(path)
{
    if (!QFileInfo::exists(path))
        return;
    const auto stored = propertylist::read(path);
    if (stored && stored->typeId() == QMetaType::QVariantMap)
        values = stored->toMap();
    else
        folders::setAside(path);
}

UserDefaults::~UserDefaults() { synchronize(); }

UserDefaults &UserDefaults::standard()
{
    static UserDefaults store(folders::library() + "/Preferences.plist");
    // A picture that cannot be given up ends the program before its static objects go.
    [[maybe_unused]] static const bool isKept = (qAddPostRoutine([] { standard().synchronize(); }), true);
    return store;
}

void UserDefaults::set(const QString &key, const QVariant &value)
{
    const bool none = !value.isValid() || value.typeId() == QMetaType::Nullptr;
    if (none ? !values.remove(key) : values.value(key) == value && values.value(key).typeId() == value.typeId())
        return;
    if (!none)
        values.insert(key, value);
    // Also when a write is due already: that may be one that has failed.
    if (QCoreApplication::instance())
        QTimer::singleShot(0, this, &UserDefaults::synchronize);
    changed = true;
}

bool UserDefaults::synchronize()
{
    if (!changed)
        return true;
    changed = !propertylist::write(path, values);
    if (changed)
        qWarning("The settings could not be written");
    return !changed;
}
