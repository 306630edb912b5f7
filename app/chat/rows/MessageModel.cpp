/*
 * Turns a message into the model that a chat row draws. modelWithMessage() takes the first body,
 * works out the author and the side, and lets std::visit choose the fill() for the body's type.
 * Each fill() sets the size that the bubble is measured by, except the one for voice, whose bubble
 * has a constant size.
 */
#include "app/chat/rows/MessageModel.h"

#include "app/chat/input/ConvertToCommonEmoticonsHelper.h"
#include "app/chat/rows/MessageText.h"
#include "app/common/Emoji.h"
#include "app/session/People.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Label.h"

CPChatFile MessageModel::file() const
{
    // A body without a file gives an empty one, so callers need not ask for the kind first.
    CPMessageBody body = messageBody();
    return fileOf(body) ? *fileOf(body) : CPChatFile();
}

CPChatImage MessageModel::thumbnail() const
{
    CPMessageBody body = messageBody();
    return thumbnailOf(body) ? *thumbnailOf(body) : CPChatImage();
}

namespace {

// Runs and size are set together, because the text bubble takes its own size and the place of its
// text from model.size.
void setRuns(MessageModel &model, const QList<TextRun> &runs)
{
    model.runs = runs;
    model.size = messageText::sizeOf(runs);
}

// The note goes into runs alone; content stays empty for these kinds.
void setNote(MessageModel &model, const QString &note) { setRuns(model, {{.text = note, .colour = theme::faint}}); }

void fill(MessageModel &model, const CPTextMessageBody &body)
{
    model.content = ConvertToCommonEmoticonsHelper::convertToSystemEmoticons(body.text);
    setRuns(model, messageText::runsOf(model.content));
}

void fill(MessageModel &model, const CPImageMessageBody &body) { model.size = body.size; }
void fill(MessageModel &model, const CPVideoMessageBody &body) { model.size = body.size; }
void fill(MessageModel &model, const CPFileMessageBody &) { setNote(model, text("message.unsupportedFile")); }
void fill(MessageModel &model, const CPCommandMessageBody &) { setNote(model, text("message.unsupported")); }

void fill(MessageModel &model, const CPLocationMessageBody &body)
{
    constexpr int mostLetters = 100;
    model.location = body;
    // Cut first, so the limit counts the letters of the raw address; then line breaks and repeated
    // spaces become single spaces.
    model.content = emoji::cut(body.address, mostLetters).simplified();
    // Measured in the font of the bubble's address label, since this width decides how wide the
    // bubble is.
    model.size = textSizeWithFont(model.content, theme::font(messageText::addressStyle.size));
}

void fill(MessageModel &model, const CPVoiceMessageBody &body)
{
    CPMessage &message = *model.message;
    model.time = body.duration;
    // A missing mark reads as false, so a message without one counts as not played.
    model.isPlayed = message.ext()["isPlayed"].toBool();
    // One that is being sent would take the mark along to its receiver.
    if (message.ext().isEmpty() && !model.isSender) {
        // Only a received message with no ext data at all gets the mark; assigning the whole
        // object would drop what another one carries.
        message.ext = QJsonObject{{"isPlayed", false}};
        message.updateMessageExtToDB();
    }
}

}

MessageModelPtr MessageModelManager::modelWithMessage(const CPMessagePtr &message)
{
    const auto model = std::make_shared<MessageModel>();
    // A message without bodies is handled as a command and so shows the note for unsupported
    // kinds.
    const CPMessageBody body = message->messageBodies().value(0, CPCommandMessageBody());
    model->message = message;
    model->type = messageBodyType(body);
    model->messageType = message->messageType();
    model->username = People::authorOf(*message);
    model->isSender = model->username == message->account();
    // This comes after message and isSender are set, because the fill() for voice reads both.
    std::visit([&](const auto &kind) { fill(*model, kind); }, body);
    return model;
}
