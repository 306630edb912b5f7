#pragma once

#include "app/common/views/FormViewController.h"
#include "messaging/people/CPGroup.h"

/// A group's name, which only its owner may change.
class GroupSubjectChangingViewController : public FormViewController
{
    Q_OBJECT

public:
    explicit GroupSubjectChangingViewController(CPGroupPtr group);

    void viewDidLoad() override;

private:
    void returnFrom(TextField &field) override;

    const CPGroupPtr group;
};
