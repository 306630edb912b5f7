#pragma once

#include "app/common/views/XGNoDataView.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/ViewController.h"

/// Says in one sentence that this client does not do what the screen is named after.
struct NoteViewController : ViewController {
    NoteViewController(const QString &title, const QString &picture, const QString &sentence)
    {
        setTitle(title);
        (new XGNoDataView(picture, sentence))->cover(this);
    }
};

struct AddQuestViewController : NoteViewController {
    AddQuestViewController() : NoteViewController("提问", "nodata_wenhao", text("questions.noAsking")) {}
};
