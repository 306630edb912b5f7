/*
 * Fills the screen with a paged list of English listening papers for the current section.
 */
#include "app/practice/XGHearingPaperListVC.h"

#include "app/basicdata/Subjects.h"
#include "app/net/XGAsyncRequestManager.h"
#include "app/practice/PaperList.h"
#include "platform/ui/screens/Layout.h"

void XGHearingPaperListVC::viewDidLoad()
{
    setTitle("听力突破");
    // The bound call fixes the subject, so the list supplies only the paging arguments and
    // completion.
    auto *list = new PaperList(std::bind_front(&XGAsyncRequestManager::getPaperListenListWithSubjectName, &api(),
                                               subjects::currentSection() + "英语"),
                               this);
    place(list, [this] { return rect(); });
    list->loadFirstPage();
}
