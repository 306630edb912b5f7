#pragma once

#include "platform/ui/controls/Panel.h"

/// Options to choose from, on a light panel with a title. Show it with Window::addOverlay(); a choice or a tap beside
/// the panel closes it.
class PopListView : public Panel
{
    Q_OBJECT

public:
    PopListView(const QString &title, const QStringList &options);

signals:
    void didSelectedIndex(int index);
    void didCancel();
};
