/*
 * Shows one long message on a white screen, as a single label inside a scroll view. The screen
 * places the scroll view, the label is placed by its own rule, and a tapped link goes to the
 * system's handler, with a hint when that refuses it.
 */
#include "app/chat/viewers/WholeTextViewController.h"

#include "app/chat/rows/MessageText.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/scrolling/ScrollView.h"

#include <QDesktopServices>
#include <QUrl>

void WholeTextViewController::viewDidLoad()
{
    setTitle(text("title.wholeText"));
    setBackground(theme::white);
    auto *view = new ScrollView(this);
    view->setEndMargin(theme::gap);
    place(view, [this] { return rect(); });
    auto *label = new Label({}, {.alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 0}, view->content());
    label->setRuns(messageText::wholeRunsOf(content));
    place(label, [=, this] {
        const int room = width() - 2 * theme::gap;
        // The height is asked for the width that is left between both gaps, since wrapping decides
        // it.
        return QRect(theme::gap, theme::gap, room, label->heightForWidth(room));
    });
    connect(label, &Label::linkActivated, this, [](const QString &link) {
        if (!QDesktopServices::openUrl(QUrl(link)))
            hints::showError(text("message.linkFail"));
    });
}
