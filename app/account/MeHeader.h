#pragma once

#include "platform/ui/pictures/PictureView.h"

class Button;
class Label;

/// The top of the me tab: the student's picture, name and number, and the daily sign-in.
class MeHeader : public PictureView
{
    Q_OBJECT

public:
    MeHeader();

    /// With "full_name", "mobile" and "pic"; an empty profile shows nobody.
    void showProfile(const QVariantMap &profile);
    void showSigned(bool hasSignedToday);

signals:
    void tapped();
    void signTapped();

private:
    PictureView *myImageView;
    Label *nameLable;
    Label *mobileLable;
    Button *signButton;
};
