#pragma once

#include "platform/ui/controls/Panel.h"

#include <QVariant>

/// The subjects to choose from, in a panel that drops down from the button at the end of the bar. A choice or a tap
/// beside the panel closes it.
class XGDropListView : public Panel
{
    Q_OBJECT

public:
    /// Subject records with "Subject" and "ID". A first row for all subjects is added to them.
    explicit XGDropListView(const QVariantList &arrayList);

    void showInView(QWidget *view);
    void dismissFloatView();

signals:
    /// All subjects have the id 0.
    void chosen(const QString &subject, qint64 subjectID);
};
