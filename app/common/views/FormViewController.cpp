/*
 * Builds a form from rows placed one below another, so the order of the add calls is the order on
 * the screen. Each field also joins a list through which Return moves the focus, until at the last
 * field it clicks the button. addCodeButton() divides the newest row, so it must follow
 * addCodeField() directly.
 */
#include "app/common/views/FormViewController.h"

#include "app/common/RegularHelp.h"
#include "app/common/views/SendCodeButton.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int rowWidth = 320 - 2 * theme::gap;
constexpr int rowHeight = 44;
constexpr int noteHeight = 24;
constexpr int codeButtonWidth = 90;

}

FormViewController::FormViewController(const QString &title, QWidget *parent) : ViewController(parent)
{
    setTitle(title);
    setBackground(theme::background);
    setupForDismissKeyboard();
}

void FormViewController::addRow(QWidget *view, int height)
{
    // The bottom of a QRectF is exactly its top plus its height, so the gap between rows comes out
    // whole.
    lastRow = QRectF(theme::gap, lastRow.bottom() + theme::gap, rowWidth, height);
    place(view, lastRow);
}

void FormViewController::addNote(const QString &note)
{
    addRow(new Label(note, {.size = 14, .colour = theme::text}, this), noteHeight);
}

TextField *FormViewController::addField(const QString &placeholder)
{
    auto *field = new TextField(placeholder, this);
    connect(field, &TextField::returnPressed, this, [this, field] { returnFrom(*field); });
    addRow(field, rowHeight);
    // Only the first field takes the focus, so typing can begin there.
    if (fields.isEmpty())
        field->setFocus();
    fields.append(field);
    return field;
}

TextField *FormViewController::addAccountField(const QString &placeholder)
{
    TextField *field = addField(placeholder);
    field->reads = RegularHelp::accountOf;
    return field;
}

TextField *FormViewController::addPasswordField(const QString &placeholder)
{
    TextField *field = addField(placeholder);
    field->setSecure(true);
    return field;
}

TextField *FormViewController::addCodeField()
{
    codeField = addField("请输入验证码");
    codeField->reads = RegularHelp::codeOf;
    // What stands between the digits would take the place of the last one.
    codeField->accepts = [](int, int, const QString &typed) {
        return typed.isEmpty() || !RegularHelp::codeOf(typed).isEmpty();
    };
    return codeField;
}

SendCodeButton *FormViewController::addCodeButton(std::function<void()> tapped)
{
    auto *send = new SendCodeButton(this);
    // The code field is used at the tap and must have been added by then.
    onTap(send, [this, tapped = std::move(tapped)] {
        codeField->selectAll(); // now already: the new one may be there before the service's answer
        tapped();
    });
    // The field gives up 90 points and a gap at its right, and the button takes those 90. lastRow
    // itself stays as it is, so the next row goes below both.
    place(fields.last(), lastRow.adjusted(0, 0, -codeButtonWidth - theme::gap, 0));
    place(send, lastRow.adjusted(rowWidth - codeButtonWidth, 0, 0, 0));
    return send;
}

Button *FormViewController::addButton(const QString &title, std::function<void()> tapped)
{
    // Return clicks the button kept here, which is the one added last.
    button = new Button(title, {.size = theme::heading}, this);
    onTap(button, std::move(tapped));
    addRow(button, rowHeight);
    return button;
}

bool FormViewController::refuse(const QString &reason, TextField *field)
{
    if (field)
        field->setFocus();
    hints::showError(reason);
    // The result is false in every case, so that a check can refuse and return in one statement.
    return false;
}

void FormViewController::returnFrom(TextField &field)
{
    // value() gives null past the end: with three fields, the last asks for index 3, finds none,
    // and the button is clicked if there is one.
    if (TextField *next = fields.value(fields.indexOf(&field) + 1))
        next->setFocus();
    else if (button)
        button->click();
}
