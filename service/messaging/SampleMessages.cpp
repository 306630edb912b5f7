#include "service/messaging/SampleMessages.h"

#include "platform/base/Folders.h"
#include "service/world/World.h"

#include <QDir>
#include <QJsonDocument>

namespace service {

void laySampleMessages(World &world)
{
    const QString folder = world.store.folder + "/prosody";
    if (world.store.shared["hasSampleMessages"].toBool() || !QDir().mkpath(folder))
        return;
    QByteArray messages = QJsonDocument(world.store.content("messages").toArray()).toJson();
    if (folders::writeFile(folder + "/samples.json", messages.replace("{service}", world.address.toUtf8()))) {
        world.store.shared.set("hasSampleMessages", true);
        world.store.save();
    }
}

}
