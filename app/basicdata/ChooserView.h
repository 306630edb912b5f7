#pragma once

#include "app/basicdata/ChoiceGrid.h"
#include "platform/ui/controls/Panel.h"

class Label;
class ScrollView;

/// The overlay in which a student chooses among subjects, sections or textbook versions: a card as high as what is
/// added to it; in a low window that scrolls between the title and the button. It is made for one opening, and deletes
/// itself when it has closed.
class ChooserView : public Panel
{
    Q_OBJECT

public:
    /// Over the window, for no longer than the opener is there.
    void showInView(QWidget *opener);
    void dismissFloatView();

protected:
    explicit ChooserView(const QString &title);

    void addHeading(const QString &heading);
    ChoiceGrid *addGrid(int columns = 3);
    /// The button closes the chooser after the action.
    Button *addConfirm(std::function<void()> action);

    bool closesBesideCard = true;

    void resizeEvent(QResizeEvent *) override { arrange(); }

private:
    void add(QWidget *view, int height);
    void arrange();

    Panel *card;
    Label *title;
    ScrollView *body;
    QList<QWidget *> parts; // of the body
    Button *confirm = nullptr;
};
