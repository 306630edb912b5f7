#pragma once

#include "app/common/views/FormViewController.h"

class Label;
class Switch;
class TextArea;

/// Founds a group: its name, what it is for and who may come in, and then its first members.
class CreateGroupViewController : public FormViewController
{
    Q_OBJECT

public:
    CreateGroupViewController();

    void viewDidLoad() override;

private:
    struct Choice {
        Label *title = nullptr;
        Label *meaning = nullptr;
        Switch *toggle = nullptr;
    };

    Choice addChoice();
    void explainChoices();
    void returnFrom(TextField &field) override;
    void addContacts();
    void create(const QStringList &invitees);

    TextField *textField = nullptr;
    TextArea *textView = nullptr;
    Choice groupType;
    /// In a private group, members may invite; in a public one, anybody may join.
    Choice groupMember;
};
