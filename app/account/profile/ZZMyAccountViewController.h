#pragma once

#include "app/account/profile/MyAccountModel.h"
#include "platform/ui/screens/ViewController.h"

#include <optional>

class ListView;
class Reply;

/// The student's profile. Changes stay on the screen until they are saved; leaving with some asks first.
class ZZMyAccountViewController : public ViewController
{
    Q_OBJECT

public:
    void viewDidLoad() override;
    void viewRemoved() override;

    /// Uploads a picture that the student has cut, to be saved with the rest.
    void uploadAvatar(const QImage &picture);

signals:
    void nameSaved(const QString &name);

private:
    void getData();
    void takeProfile(const Reply &reply);
    void reloadData();

    void edit(ProfileField tag);
    void editText(ProfileField tag, QString &value);
    void chooseSex();
    void chooseAvatar();
    void cropAvatar(const QImage &photo);

    void clickRightItem();
    void clickLeftItem();

    ListView *list = nullptr;
    std::optional<MyAccountModel> stored; // as the service has it; nothing until it has said so
    MyAccountModel model;
};
