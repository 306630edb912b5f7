#pragma once

#include "app/basicdata/Subjects.h"

#include <QWidget>

class Button;

/// Round buttons in rows, of which at most one is chosen.
class ChoiceGrid : public QWidget
{
    Q_OBJECT

public:
    ChoiceGrid(int columns, QWidget *parent);

    /// Those with a banned id are dimmed and take no taps.
    void setChoices(const QList<subjects::Entry> &choices, const QString &chosenName, const QStringList &banned = {});

signals:
    void chosen(const subjects::Entry &choice);
    void choicesChanged();

private:
    void mark(const QString &name);

    const int columns;
    QList<Button *> buttons;
};
