#pragma once

#include "platform/device/Sharing.h"
#include "platform/ui/screens/Sheet.h"

/// The programs that a student may share with: a sheet at the bottom of the window, upright or turned to landscape.
/// Only installed ones are offered. A tap on one hands it the content.
class CnTopShareView : public Sheet
{
    Q_OBJECT

public:
    /// The sheet, which may be open already.
    static Sheet *show(const sharing::Content &content, QObject *owner);

private:
    CnTopShareView(const sharing::Content &content, QObject *owner);
    void addChannel(const sharing::Channel &channel, int column);

    sharing::Content content;
    QObject *owner;
};

/// The live screens' sheet. The window itself turns for them, so the sheet need not.
using CFShareView = CnTopShareView;
