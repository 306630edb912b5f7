#pragma once

#include "app/account/profile/MyAccountModel.h"
#include "platform/ui/lists/ListCell.h"

/// One row of the profile. What is not given yet is asked for in light grey.
class MyAccountTableViewCell : public ListCell
{
    Q_OBJECT

public:
    explicit MyAccountTableViewCell(QWidget *parent);

    void confirnDataWithDic(ProfileField tag, const MyAccountModel &model);

private:
    void showRow(const QString &title, const QString &value, const QString &placeholder = {});

    PictureView *avatarImgView;
};
