#pragma once

#include "app/account/profile/MyAccountModel.h"
#include "app/account/profile/SchoolPath.h"
#include "app/common/views/FormViewController.h"

class CountedTextArea;

/// Edits one text of the profile, and returns with it to the profile's screen.
class EditMessageViewController : public FormViewController
{
    Q_OBJECT

public:
    EditMessageViewController(ProfileField tag, const QString &nameStr);
    /// For a school that the picker does not list.
    explicit EditMessageViewController(const SchoolPath &path);

    void viewDidLoad() override;

signals:
    void updateValueWithString(const QString &text);

protected:
    void returnFrom(TextField &field) override;

private:
    void loadTextField();
    void loadTextView();
    void preserveMethod();

    ProfileField tag;
    QString nameStr;
    SchoolPath path;
    TextField *myTextField = nullptr;
    CountedTextArea *textView = nullptr; // for the address, in place of the field
};
