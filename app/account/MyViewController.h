#pragma once

#include "platform/ui/screens/ViewController.h"

class MeHeader;
class MenuList;
class Reply;

/// The me tab: who is signed in, and the ways to the student's wallet, records and settings. Without a login it asks
/// for one.
class MyViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewWillAppear() override;

private:
    void startWith(const QString &uid);
    void showStored();
    void createData();
    void takeProfile(const Reply &reply);
    void updateValueWithString(const QString &name);
    void showRows(const QString &amount);
    void sign();

    void open(ViewController *screen);
    void openSettings();
    void openProfile();

    MenuList *list = nullptr;
    MeHeader *header = nullptr;
    QString student;                       // the uid of whom the screen shows
    QString balance;                       // what the service has told last
    ViewController *mySettingVC = nullptr; // keeps its state for as long as the student stays the same
};
