/*
 * Edits how much a push shows and when pushes are silent. Choices gather in edited, where Unknown
 * means untouched, and showRows lays them over the options the engine holds. Each choice changes
 * edited and calls showRows again, so the marks follow at once. Only savePushOptions sends
 * anything to the engine.
 */
#include "app/contacts/settings/PushNotificationViewController.h"

#include "app/common/views/MenuList.h"
#include "app/contacts/settings/PushOptions.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Steps.h"

namespace {

using DisplayStyle = CPPushNotificationOptions::DisplayStyle;
using NoDisturb = CPPushNotificationOptions::NoDisturb;

constexpr int nightBegins = 22, nightEnds = 7;
constexpr std::pair<NoDisturb, const char *> choices[] = {
    {NoDisturb::AllDay, "setting.open"}, {NoDisturb::Period, "setting.nightOpen"}, {NoDisturb::Off, "setting.close"}};

}

void PushNotificationViewController::viewDidLoad()
{
    setTitle(text("title.apnsSetting"));
    setRightItem({.text = text("save"), .tapped = [this] { savePushOptions(); }, .isMain = true});
    list = new MenuList(this);
    followPushOptions(*this, [this] { showRows(); });
}

void PushNotificationViewController::showRows()
{
    const CPPushNotificationOptions known = engine().pushManager.pushNotificationOptions();
    // An untouched field falls back to the engine's value: with edited still Unknown and the
    // engine at Period, the night row is marked; after a tap on Off, the Off row is marked
    // whatever the engine says.
    const DisplayStyle style = edited.displayStyle == DisplayStyle::Unknown ? known.displayStyle : edited.displayStyle;
    const NoDisturb chosen =
        edited.noDisturbStatus == NoDisturb::Unknown ? known.noDisturbStatus : edited.noDisturbStatus;
    const auto pushDisplayChanged = [this](bool isOn) {
        edited.displayStyle = isOn ? DisplayStyle::MessageSummary : DisplayStyle::SimpleBanner;
        showRows();
    };
    QList<MenuList::Row> quiet;
    for (const auto &[status, title] : choices)
        quiet.append({.title = text(title),
                      .tapped = [this, status = status] { choose(status); },
                      .mark = status == chosen ? "Selected" : "not-selected"});
    // The switch is off only for SimpleBanner, so a style that is still Unknown shows as on.
    list->setGroups(
        {{{MenuList::switchRow(text("setting.showDetail"), style != DisplayStyle::SimpleBanner, pushDisplayChanged)}},
         {quiet, text("setting.notDisturb")}});
}

void PushNotificationViewController::choose(NoDisturb status)
{
    // The three fields are set together, and the hours are the same for every status. It is held
    // by value in the alert's callback, as the answer comes after this method has returned.
    const auto take = [this, status] {
        edited.noDisturbStatus = status;
        edited.noDisturbingStartH = nightBegins; // the hours count only for the night
        edited.noDisturbingEndH = nightEnds;
        showRows();
    };
    // Only silence for the whole day needs a confirmation. In the alert, button 1 is the second
    // one, "yes"; any other answer leaves edited and the marks alone.
    if (status != NoDisturb::AllDay)
        return take();
    const auto chosen = [take](int button, const QStringList &) {
        if (button == 1)
            take();
    };
    Alert{text("prompt"), text("setting.sureNotDisturb"), {text("no"), text("yes")}, chosen}.show(this);
}

void PushNotificationViewController::savePushOptions()
{
    CPPushManager &push = engine().pushManager;
    // Nothing is sent if the engine already has these choices. The screen is left without waiting
    // for the answer, so the request is tied to the push manager and not to this screen, and a
    // failure can still be told after it has gone.
    if (!push.has(edited))
        push.asyncUpdatePushOptions(edited, &push, [](const CPPushOptionsResult &result) {
            if (result.error)
                showHint(text("setting.saveFailed").arg(result.error->description));
        });
    goBack(*this);
}
