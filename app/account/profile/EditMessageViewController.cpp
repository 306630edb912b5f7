/*
 * Edits a single text in either a one-line field or, for the address, a counted text area. The tag
 * given at construction picks the wording, the control and the checks. Pressing 完成 runs
 * preserveMethod(), which validates the text and then hands it on: a school goes through
 * SchoolPath::finish(), and other texts go out by the signal updateValueWithString before the
 * screen goes back.
 */
#include "app/account/profile/EditMessageViewController.h"

#include "app/common/Emoji.h"
#include "app/common/views/CountedTextArea.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int longestName = 10;
constexpr int longestText = 50; // of an account or an address

struct Wording {
    const char *title = "";
    const char *placeholder = "";
};

Wording wordingOf(ProfileField tag)
{
    switch (tag) {
    case ProfileField::Name: return {"修改姓名/昵称", "请输入您的姓名/昵称(最长十个字符)"};
    case ProfileField::School: return {"修改所属学校", "请输入您所属学校的全称"};
    case ProfileField::Address: return {"修改家庭住址", "请输入您的家庭住址"};
    default: return {};
    }
}

void removeEmoji(TextField &field)
{
    const QString kept = emoji::removed(field.text());
    // Text without emoji is not set again, so ordinary typing leaves the field and its cursor
    // alone.
    if (kept == field.text())
        return;
    // The new position is the length of what remains of the text left of the cursor. With "ab", an
    // emoji of two UTF-16 units and "c", a cursor at 4 moves to 2, still before the "c".
    const int position = int(emoji::removed(field.text().left(field.cursorPosition())).size());
    field.setText(kept);
    field.setCursorPosition(position);
}

}

// "未填写" is a display text for a missing value, so it starts the editor empty instead of being
// offered for editing.
EditMessageViewController::EditMessageViewController(ProfileField field, const QString &value)
    : FormViewController(wordingOf(field).title), tag(field), nameStr(value == "未填写" ? QString() : value)
{
}

EditMessageViewController::EditMessageViewController(const SchoolPath &chosen)
    : EditMessageViewController(ProfileField::School, {})
{
    path = chosen;
    if (path.reg)
        setTitle("请输入学校名称");
}

void EditMessageViewController::viewDidLoad()
{
    setRightItem({.text = "完成", .tapped = [this] { preserveMethod(); }});
    // Exactly one of the two controls is created, and preserveMethod() tells by the null pointer
    // which one it is.
    if (tag == ProfileField::Address)
        loadTextView();
    else
        loadTextField();
}

void EditMessageViewController::loadTextField()
{
    myTextField = addField(wordingOf(tag).placeholder);
    myTextField->setText(nameStr);
    // Refuses a change that is exactly one space; a longer piece with spaces in it passes.
    myTextField->accepts = [this](int, int, const QString &typed) {
        // The field holds the text that is asked about already.
        return typed != " "
            && (tag != ProfileField::Account || typed.isEmpty() || myTextField->text().size() <= longestText);
    };
    connect(myTextField, &TextField::textEdited, this, [this] { removeEmoji(*myTextField); });
}

void EditMessageViewController::loadTextView()
{
    textView = new CountedTextArea(wordingOf(tag).placeholder, longestText, this);
    textView->setText(nameStr);
    textView->moveCursor(QTextCursor::End);
    textView->setFocus();
    addRow(textView, 200);
}

void EditMessageViewController::returnFrom(TextField &field) { field.clearFocus(); }

void EditMessageViewController::preserveMethod()
{
    const auto warn = [this](const char *message) { Alert{.title = "注意", .message = message}.show(this); };
    const QString text = textView ? textView->text() : myTextField->text();
    // The check covers the one-line field only, so an address may be cleared by saving it empty.
    if (myTextField && text.trimmed().isEmpty())
        return warn("不能为空!");
    // The id 0 marks a school that was typed and not picked. finish() also does the going back, so
    // nothing below runs for a school.
    if (tag == ProfileField::School)
        return path.finish(*this, text, 0);
    // size() counts UTF-16 units, so a character outside the basic plane counts as two of the ten.
    if (tag == ProfileField::Name && text.size() > longestName)
        return warn("不能超过10个字符");
    emit updateValueWithString(text);
    goBackTo(1, *this);
}
