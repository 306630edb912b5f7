#include "app/account/settings/ZZFeedbackViewController.h"

#include "app/common/views/CountedTextArea.h"
#include "app/net/Confirmation.h"
#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Steps.h"

namespace {

constexpr int longest = 250;

}

void ZZFeedbackViewController::viewDidLoad()
{
    feedbackView = new CountedTextArea("您宝贵的意见或建议，请不吝反馈给我们，谢谢。", longest, this);
    addRow(feedbackView, 200);
    addButton("提交", [this] { submitBtn(); });
}

void ZZFeedbackViewController::submitBtn()
{
    if (feedbackView->text().trimmed().isEmpty())
        return Alert{.message = "请填写意见再提交哦!", .buttons = {"Ok"}}.show(this);
    api().addMymessagesSebdWithContent(feedbackView->text(), waitingForYes(text("wait"), this, [this](const Reply &) {
                                           hints::showSuccess(text("feedback.sent"));
                                           goBack(*this);
                                       }));
}
