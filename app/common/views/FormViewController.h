#pragma once

#include "platform/ui/screens/ViewController.h"

class Button;
class SendCodeButton;
class TextField;

/// A small form: rows one below the other, in the order in which viewDidLoad() adds them. The cursor stands in the
/// first field, and a tap beside them ends the typing. The Return key leads from field to field, and from the last one
/// to the form's button.
class FormViewController : public ViewController
{
    Q_OBJECT

protected:
    static constexpr int codeLength = 6;

    explicit FormViewController(const QString &title, QWidget *parent = nullptr);

    void addNote(const QString &note);
    TextField *addField(const QString &placeholder);
    /// For a mobile number or an e-mail address.
    TextField *addAccountField(const QString &placeholder);
    TextField *addPasswordField(const QString &placeholder);
    TextField *addCodeField();
    /// Stands at the end of the field that was added last. The code that it sends is typed over the last one.
    SendCodeButton *addCodeButton(std::function<void()> tapped);
    Button *addButton(const QString &title, std::function<void()> tapped);
    /// Any other view, with its height in design points.
    void addRow(QWidget *view, int height);

    /// Tells what is wrong, with the cursor in the field that it is about. The answer is false, for a check to return.
    static bool refuse(const QString &reason, TextField *field = nullptr);

    /// What the Return key does in a field.
    virtual void returnFrom(TextField &field);

private:
    QList<TextField *> fields;
    TextField *codeField = nullptr;
    Button *button = nullptr;
    QRectF lastRow;
};
