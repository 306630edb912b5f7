/*
 * Joins the field, the record button, three switches and two panels into one bar with a single
 * mode. Every change of mode goes through setMode(), which shows what belongs to it and then calls
 * arrange(). That one method computes all positions and the bar's height from the parent's size,
 * the text, the open panel and the on-screen keyboard. Text and recordings go to the owner as
 * signals, and the touch of the record button also steers the floating record view.
 */
#include "app/chat/input/DXMessageToolBar.h"

#include "app/chat/input/DXChatBarMoreView.h"
#include "app/chat/input/DXFaceView.h"
#include "app/chat/input/DXRecordView.h"
#include "app/chat/input/RecordButton.h"
#include "app/chat/input/XHMessageTextView.h"
#include "app/chat/voice/CPCDDeviceManager.h"
#include "platform/base/Texts.h"
#include "platform/ui/screens/Hints.h"

#include <QApplication>

namespace {

constexpr int side = XHMessageTextView::lowest, edge = 5, inset = 8;
// The field ends 98 from the right edge, while the two buttons there with their insets take 2 *
// (36 + 8) = 88, which leaves a gap of 10.
constexpr int fieldLeft = 50, besideField = 148;
constexpr QSize pictureSize(28, 28);

}

DXMessageToolBar::DXMessageToolBar(bool isChatGroup, QWidget *parent)
    : Panel({.fill = theme::background, .lineAbove = true}, parent),
      inputTextView(new XHMessageTextView(text("message.toolBar.inputPlaceHolder"), this)),
      recordButton(new RecordButton(this)), moreView(new DXChatBarMoreView(isChatGroup, this)),
      styleChangeButton(addSwitch(Mode::Voice, "chatBar.voice")), faceButton(addSwitch(Mode::Faces, "chatBar.faces")),
      moreButton(addSwitch(Mode::More, "chatBar.more")), recordView(new DXRecordView(parent))
{
    setAttribute(Qt::WA_NoMousePropagation); // a tap between its buttons is not one on the chat
    setupField();
    setupRecording();
    connect(QGuiApplication::inputMethod(), &QInputMethod::keyboardRectangleChanged, this, &DXMessageToolBar::arrange);
    // The bar is in no layout, so it must hear of the parent's new size through eventFilter().
    parent->installEventFilter(this);
    setMode(Mode::Text);
}

DXMessageToolBar::~DXMessageToolBar()
{
    recordButton->letGo(); // else it would report its end to an owner that is half gone
    // The view is the parent's child and may be gone before the bar. The QPointer is null then,
    // and the delete does nothing.
    delete recordView;
}

Button *DXMessageToolBar::addSwitch(Mode switched, const char *name)
{
    auto *button = new Button(this);
    button->setAccessibleName(text(name));
    connect(button, &Button::clicked, this, [this, switched] { toggle(switched); });
    return button;
}

void DXMessageToolBar::setupField()
{
    inputTextView->setFont(theme::font(16));
    // A selection does not count, because the typed text replaces it. With 9,990 characters of
    // which 20 are selected, 9,970 are kept and 30 more just fit.
    inputTextView->accepts = [this](const QString &typed) {
        const qsizetype kept = inputTextView->text().size() - inputTextView->textCursor().selectedText().size();
        if (kept + typed.size() <= longestText)
            return true;
        hints::showText(text("message.tooLong").arg(longestText));
        return false;
    };
    connect(inputTextView, &TextArea::textChanged, this, &DXMessageToolBar::arrange);
    connect(inputTextView, &XHMessageTextView::returnPressed, this, &DXMessageToolBar::send);
    connect(inputTextView, &XHMessageTextView::touched, this, [this] {
        if (mode != Mode::Text)
            setMode(Mode::Text);
    });
}

void DXMessageToolBar::setupRecording()
{
    const CPCDDeviceManager *devices = &CPCDDeviceManager::sharedInstance();
    connect(recordButton, &RecordButton::touchDown, this, [this, devices] {
        // The owner has to start the recording within this signal, since the next line already
        // asks for it. If nothing records, the touch is dropped without a further signal and the
        // record view stays hidden.
        emit didStartRecordingVoiceAction();
        if (!devices->isRecording())
            return cancelTouchRecord();
        recordView->recordButtonTouchDown();
        recordView->show();
        recordView->raise();
    });
    connect(recordButton, &RecordButton::dragged, this, [this](bool inside) {
        if (inside)
            recordView->recordButtonDragInside();
        else
            recordView->recordButtonDragOutside();
    });
    connect(recordButton, &RecordButton::touchUp, this, [this](bool inside) {
        recordView->recordButtonTouchUp();
        if (inside)
            emit didFinishRecoingVoiceAction();
        else
            emit didCancelRecordingVoiceAction();
    });
    connect(devices, &CPCDDeviceManager::recordingFailed, this, [this](const QString &reason) {
        // A hidden record view means that no touch of this bar is being recorded, so the failure
        // is not the bar's to report.
        if (recordView->isHidden())
            return;
        // The touch is let go first, so the finger's later release sends neither a finish nor a
        // cancel.
        cancelTouchRecord();
        hints::showError(reason);
    });
}

DXFaceView *DXMessageToolBar::makeFaceView()
{
    auto *faces = new DXFaceView(this);
    connect(faces, &DXFaceView::selectedFacialView, inputTextView, &TextArea::insertPlainText);
    // The cursor is a copy, but it edits the field's own document. A selection is deleted as a
    // whole.
    connect(faces, &DXFaceView::deleteSelected, this, [this] { inputTextView->textCursor().deletePreviousChar(); });
    connect(faces, &DXFaceView::sendFace, this, &DXMessageToolBar::send);
    return faces;
}

void DXMessageToolBar::endEditing()
{
    if (mode != Mode::Voice)
        setMode(Mode::Text);
}

void DXMessageToolBar::cancelTouchRecord()
{
    recordButton->letGo();
    recordView->recordButtonTouchUp();
}

void DXMessageToolBar::toggle(Mode switched)
{
    // A second click on the same switch leads back to the text, which is why the active switch
    // shows a keyboard.
    if (mode == switched) {
        setMode(Mode::Text);
        inputTextView->setFocus();
        return;
    }
    // The voice mode starts with an empty field: a draft does not outlast the change.
    if (switched == Mode::Voice)
        inputTextView->setText({});
    setMode(switched);
    // The machine's keys go on with the text. Whom the Tab key has led to a button goes on from there.
    if (mode != Mode::Voice && !isAncestorOf(QApplication::focusWidget()))
        inputTextView->setFocus();
}

void DXMessageToolBar::setMode(Mode next)
{
    mode = next;
    styleChangeButton->setPicture(mode == Mode::Voice ? "chatBar_keyboard" : "chatBar_record", pictureSize);
    faceButton->setPicture(mode == Mode::Faces ? "chatBar_keyboard" : "chatBar_face", pictureSize);
    moreButton->setPicture(mode == Mode::More ? "chatBar_keyboard" : "chatBar_more", pictureSize);
    inputTextView->setVisible(mode != Mode::Voice);
    recordButton->setVisible(mode == Mode::Voice);
    moreView->setVisible(mode == Mode::More);
    // This must come before arrange(), which reads the face view's height in this mode.
    if (mode == Mode::Faces && !faceView)
        faceView = makeFaceView();
    if (faceView)
        faceView->setVisible(mode == Mode::Faces);
    arrange();
}

void DXMessageToolBar::send()
{
    // Only the test trims; the text goes out with its spaces. The field is cleared before the
    // signal, so the owner already finds it empty.
    const QString typed = inputTextView->text();
    if (typed.trimmed().isEmpty())
        return;
    inputTextView->setText({});
    emit didSendText(typed);
}

bool DXMessageToolBar::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        arrange();
    return false;
}

void DXMessageToolBar::arrange()
{
    const QSize room = parentWidget()->size();
    // The width comes first, because it decides how the text wraps and so what wantedHeight()
    // answers.
    inputTextView->resize(room.width() - besideField, inputTextView->height());
    // With one line the field is 36, the row 46 and top 5. At a field height of 72 the row is 82
    // and top 41, so the buttons stay beside the last line.
    const int field = inputTextView->wantedHeight(), row = field + 2 * edge, top = row - edge - side;
    inputTextView->setGeometry(fieldLeft, edge, inputTextView->width(), field);
    recordButton->setGeometry(fieldLeft, top, inputTextView->width(), side);
    styleChangeButton->setGeometry(inset, top, side, side);
    faceButton->setGeometry(room.width() - 2 * (side + inset), top, side, side);
    moreButton->setGeometry(room.width() - side - inset, top, side, side);

    QWidget *panel = mode == Mode::More ? moreView : mode == Mode::Faces ? static_cast<QWidget *>(faceView) : nullptr;
    if (panel)
        panel->setGeometry(0, row, room.width(), panel->height());
    const int keyboard = int(QGuiApplication::inputMethod()->keyboardRectangle().height());
    // A panel takes the keyboard's place and is not added to it: a row of 46 with a panel of 200
    // makes 246.
    const int before = height(), now = row + (panel ? panel->height() : keyboard);
    setGeometry(0, room.height() - now, room.width(), now);
    // Many calls change only the width or nothing at all, and the owner hears of none of these.
    if (now != before)
        emit didChangeFrameToHeight(now);
}
