/*
 * Shows the engine's version in a single row, with a button that uploads the engine's log.
 */
#include "app/contacts/settings/DebugViewController.h"

#include "app/common/views/MenuList.h"
#include "app/contacts/people/Engine.h"
#include "platform/base/Texts.h"

void DebugViewController::viewDidLoad()
{
    setTitle(text("title.debug"));
    auto *list = new MenuList(this);
    list->setGroups({{{{.title = text("setting.sdkVersion"), .detail = {{engine().sdkVersion()}}}}}});
    list->setButton(text("setting.uploadLog"), filledButton, [this] { uploadLogAction(); });
}

void DebugViewController::uploadLogAction()
{
    // The answer uses nothing of this screen. An error is shown in the engine's own words, and
    // withHud covers the wait.
    const auto uploaded = [](const CPOutcome &error) {
        showHint(error ? error->description : text("setting.logUploaded"));
    };
    engine().asyncUploadLogToServerWithCompletion(this, withHud(text("wait"), uploaded));
}
