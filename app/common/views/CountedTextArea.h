#pragma once

#include "platform/ui/controls/TextArea.h"

class Label;

/// Several lines for the service: without emoji, and of a length whose rest a corner counts down.
class CountedTextArea : public TextArea
{
    Q_OBJECT

public:
    CountedTextArea(const QString &placeholder, int longest, QWidget *parent);

private:
    void tidy();

    const int longest;
    Label *counter;
};
