/*
 * Lets the user change the nickname that goes with pushes. followPushOptions fills the field with
 * the present name, and doSave sends the new one from a background call and leaves the screen only
 * on success. After a failure the screen stays, with the typed name still in it.
 */
#include "app/contacts/settings/EditNicknameViewController.h"

#include "app/contacts/settings/PushOptions.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int tipHeight = 60;

// The tip is faint while the field is empty and takes the danger colour once something is typed.
TextStyle tipStyle(bool isTyped)
{
    return {
        .size = theme::detail, .colour = isTyped ? theme::danger : theme::faint, .alignment = Qt::AlignTop, .lines = 0};
}

}

EditNicknameViewController::EditNicknameViewController() : FormViewController(text("setting.editName")) {}

void EditNicknameViewController::viewDidLoad()
{
    nickTextField = addField(text("setting.inputName"));
    addButton(text("setting.saveName"), [this] { doSave(); });
    auto *tipLabel = new Label(text("setting.edittips"), tipStyle(false), this);
    addRow(tipLabel, tipHeight);
    connect(nickTextField, &TextField::textEdited, tipLabel,
            [tipLabel](const QString &typed) { tipLabel->setStyle(tipStyle(!typed.isEmpty())); });
    followPushOptions(*this, [this] {
        // This may run again when the login state changes, so a name that the user has begun to
        // edit must not be overwritten.
        if (!nickTextField->isModified())
            nickTextField->setText(engine().pushManager.pushNotificationOptions().nickname);
    });
}

void EditNicknameViewController::doSave()
{
    if (nickTextField->text().isEmpty())
        return Alert{.title = text("prompt"), .message = text("setting.namenotempty")}.show(this);
    const auto saved = [this](const CPOutcome &error) {
        if (error)
            showHint(text("setting.saveFailed").arg(error->description));
        else
            goBack(*this);
    };
    // The text is copied out of the field here, on the interface's thread, because the background
    // work must not touch a widget.
    inBackground([name = nickTextField->text()] { return engine().chatManager.options.setApnsNickname(name); }, this,
                 withHud(text("wait"), saved));
}
