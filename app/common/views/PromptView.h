#pragma once

#include "platform/ui/controls/Panel.h"

#include <functional>

/// A picture, a sentence and a row of buttons on a card, for Window::addOverlay(). Only a button closes it; the last
/// is the one that is recommended.
class PromptView : public Panel
{
    Q_OBJECT

public:
    struct Choice {
        QString title;
        std::function<void()> chosen = {};
    };

    PromptView(const QString &picture, const QString &sentence, const QList<Choice> &choices);
};
