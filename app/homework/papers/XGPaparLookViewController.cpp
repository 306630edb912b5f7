/*
 * Previews one downloaded document and hands it to a mail program. `viewDidLoad` takes the first
 * way that is open: a PDF that already exists, a new conversion, or the system's own program. A
 * conversion ends in that same PDF, so both paths meet in `showPages`. Where there are no pages to
 * show, `tell` puts a notice in their place, with a button for the system's program if the
 * document can still be opened there.
 */
#include "app/homework/papers/XGPaparLookViewController.h"

#include "app/common/pdf/ZPDFReaderController.h"
#include "app/common/utils/SystemPrograms.h"
#include "app/common/utils/VUDMessageHelper.h"
#include "app/common/views/XGNoDataView.h"
#include "app/homework/papers/PaperDownload.h"
#include "app/homework/papers/WordConversion.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"

#include <QDir>

namespace {

// A mail program names an attachment after its file, and reads it only when the mail is sent. Empty when there is no
// room for the copy.
QString copyForMail(const QString &document, const QString &name)
{
    const QDir folder(DownloadedPapers::mailFolderOf(document));
    const QString copy = folder.filePath(VUDMessageHelper::attachmentName(name) + ".docx");
    // `QFile::copy` does not overwrite, so a copy from an earlier mail is used again instead of
    // counting as a failure.
    return folder.mkpath(".") && (QFile::exists(copy) || QFile::copy(document, copy)) ? copy : QString();
}

// `sendMethod` shows its hint before it is known whether a mail program starts, so the hint has to
// go before the alert.
void showMailFailure(const QString &reason)
{
    hints::hide();
    Alert{.title = "邮件发送失败", .message = text(reason), .buttons = {text("ok")}}.show();
}

}

void XGPaparLookViewController::viewDidLoad()
{
    setTitle("文件预览");
    setBackground(theme::background);
    // Without the document the screen gets neither the mail button nor the one to open it.
    if (!QFile::exists(url))
        return tell(text("preview.missing"), false);
    setRightItem({.picture = "person_email", .tapped = [this] { sendMethod(); }});
    if (QFile::exists(WordConversion::pdfOf(url)))
        return showPages();
    if (WordConversion::isPossible())
        return convert();
    // The notice comes first, since a failure in `openInSystem` replaces it with one that has no
    // button.
    tell(text("preview.bySystem"), true);
    openInSystem();
}

void XGPaparLookViewController::convert()
{
    showHud(text("preview.loading"));
    auto *conversion = new WordConversion(url, this);
    connect(conversion, &WordConversion::finished, this, [=, this](bool success) {
        // Deleted later, because this runs inside the conversion's own signal.
        conversion->deleteLater();
        hideHud();
        if (success)
            showPages();
        else
            tell(text("preview.failed"), true);
    });
}

void XGPaparLookViewController::showPages()
{
    auto *reader = new ZPDFReaderController(fileName, WordConversion::pdfOf(url), text("preview.byOffice"));
    embed(reader);
    place(reader, [this] { return rect(); });
}

void XGPaparLookViewController::openInSystem()
{
    handOver("xdg-open", {url}, {this, [this](const QString &) { tell(text("preview.noProgram"), false); }});
}

void XGPaparLookViewController::tell(const QString &message, bool mayOpen)
{
    // One notice stands at a time. Its button is a child of the view and goes with it.
    delete notice;
    auto *view = new XGNoDataView("nodata_document", message);
    notice = view;
    if (mayOpen) {
        auto *open = new Button(text("preview.open"), outlinedButton, view);
        connect(open, &Button::clicked, this, &XGPaparLookViewController::openInSystem);
        place(open, [view] { return QRect(view->width() / 2 - 80, view->height() / 4 + 165, 160, 40); });
    }
    view->cover(this);
}

void XGPaparLookViewController::sendMethod()
{
    const QString attachment = copyForMail(url, fileName);
    if (attachment.isEmpty())
        return showMailFailure("mail.noCopy");
    hints::showText(text("mail.handedOver"));
    VUDMessageHelper::presentMail({.subject = "这里是主题", .body = "作业信息", .attachment = attachment},
                                  {this, [](const QString &) { showMailFailure("mail.noProgram"); }});
}
