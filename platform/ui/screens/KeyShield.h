#pragma once

#include <QObject>

/// Keeps keys from the views under a cover, for as long as the cover keeps fingers from them. Without it the Return
/// key would send a form again that waits under a progress hint.
class KeyShield : public QObject
{
public:
    explicit KeyShield(QWidget *cover);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    bool isCovered(QObject *view) const;

    QWidget *cover;
};
