#pragma once

#include "platform/ui/screens/ViewController.h"

class ListView;
class TextField;

/// Finds people at the service, and sends one of them a friend request with a few words.
class AddFriendViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;

private:
    struct Person {
        QString displayName() const { return full_name.isEmpty() ? name : full_name; }

        QString name; // of the account, which a request is addressed to
        QString full_name;
        QString user_code;
        QString pic;
    };

    void searchAction();
    void clickbtn(const Person &person);
    void showMessageAlertView(const Person &person);
    void sendFriendApply(const Person &person, const QString &message);

    QList<Person> dataSource;
    TextField *textField = nullptr;
    ListView *list = nullptr;
};
