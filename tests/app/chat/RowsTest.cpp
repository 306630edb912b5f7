#include "app/chat/rows/CPChatImageBubbleView.h"
#include "app/chat/rows/CPChatTextBubbleView.h"
#include "app/chat/rows/CPChatViewCell.h"
#include "app/chat/rows/MessageText.h"
#include "app/chat/rows/Thumbnails.h"
#include "app/chat/screen/ChatRows.h"
#include "platform/ui/pictures/PictureView.h"
#include "tests/support/waitFor.h"

#include <gmock/gmock.h>

#include <QDateTime>
#include <QTemporaryDir>

namespace {

// Messages at so many seconds after a noon.
QList<MessageModelPtr> at(const QList<int> &seconds, QDate day = QDate::currentDate())
{
    QList<MessageModelPtr> models;
    for (const int second : seconds) {
        const auto message = std::make_shared<CPMessage>("a", "b", CPMessageBodies{CPTextMessageBody("hi")});
        message->timestamp = QDateTime(day, {12, 0}).addSecs(second).toMSecsSinceEpoch();
        models << MessageModelManager::modelWithMessage(message);
    }
    return models;
}

// "T" for a label and "m" for a message.
std::string shapeOf(const ChatRows &rows)
{
    std::string shape;
    for (int row = 0; row < rows.size(); ++row)
        shape += rows[row].model ? 'm' : 'T';
    return shape;
}

TEST(ChatRows, ALabelIsDueAMinuteFromTheLastLabel)
{
    const std::pair<QList<int>, const char *> cases[] = {
        {{0, 60}, "Tmm"}, {{0, 61}, "TmTm"}, {{0, 40, 80}, "TmmTm"}, {{0, -61}, "TmTm"}};
    for (const auto &[seconds, shape] : cases) {
        ChatRows rows;
        rows.append(at(seconds));
        EXPECT_EQ(shapeOf(rows), shape);
    }
}

TEST(ChatRows, AnOlderPageTakesAnEqualLabelAndThenTheNewestMessageCounts)
{
    const QDate day(2020, 3, 5);
    ChatRows rows;
    const QList<MessageModelPtr> newest = at({1000, 1050}, day);
    rows.append(newest);
    rows.removeRepeatedLabel(rows.prepend(at({0}, day)).count);
    EXPECT_EQ(shapeOf(rows), "Tmmm");
    rows.removeRepeatedLabel(rows.prepend(at({0}, day.addDays(-1))).count);
    rows.append(at({1100}, day) + newest);
    EXPECT_EQ(shapeOf(rows), "TmTmmmm") << "and none has two rows";
}

TEST(ChatRows, ALabelGoesWithItsLastMessage)
{
    ChatRows rows;
    const QList<MessageModelPtr> models = at({0, 1, 100, 200});
    rows.append(models);
    for (const auto &[index, shape] : {std::pair{2, "TmmTm"}, {0, "TmTm"}, {3, "Tm"}, {3, "Tm"}, {1, ""}}) {
        rows.remove(models[index]->message);
        EXPECT_EQ(shapeOf(rows), shape);
    }
    rows.append(at({201}));
    EXPECT_EQ(shapeOf(rows), "Tm");
}

TEST(ChatViewCell, ShowsNobodysFaceBesideWhoHasNoPicture)
{
    CPChatViewCell cell(nullptr, new CPChatTextBubbleView(nullptr));
    const QList<MessageModelPtr> models = at({0, 1});
    models[0]->headImageURL = "http://127.0.0.1:1/face.png";
    cell.setMessageModel(models[0]);
    cell.headImageView->setPicture(QPixmap(40, 40)); // it has come
    cell.setMessageModel(models[0]);
    EXPECT_FALSE(cell.headImageView->picture().isNull());
    cell.setMessageModel(models[1]);
    EXPECT_EQ(cell.headImageView->name(), "person_tovani");
}

TEST(Thumbnails, ComeToAllWhoAskForOneFile)
{
    const QTemporaryDir folder;
    const QString path = folder.filePath("a.png");
    ASSERT_TRUE(QImage(480, 240, QImage::Format_RGB32).save(path));
    QObject asker;
    QList<QSize> received;
    for (int i = 0; i < 2; ++i)
        thumbnails::fetch(path, &asker, [&](const QImage &picture) { received << picture.size(); });
    EXPECT_TRUE(waitFor([&] { return received == QList<QSize>(2, {240, 120}); }));
}

TEST(Bubbles, APictureIsThatOfThePresentMessage)
{
    const QTemporaryDir folder;
    CPChatImageBubbleView bubble(nullptr);
    for (const Qt::GlobalColor colour : {Qt::red, Qt::blue}) {
        QImage picture(40, 40, QImage::Format_RGB32);
        picture.fill(colour);
        CPImageMessageBody body;
        body.thumbnailImage.localPath = folder.filePath(QString::number(colour) + ".png");
        body.thumbnailImage.attachmentDownloadStatus = CPAttachmentDownloadStatus::Succeeded;
        ASSERT_TRUE(picture.save(body.thumbnailImage.localPath));
        bubble.setModel(
            MessageModelManager::modelWithMessage(std::make_shared<CPMessage>("a", "b", CPMessageBodies{body})));
    }
    const auto *view = bubble.findChild<PictureView *>();
    ASSERT_TRUE(waitFor([=] { return !view->picture().isNull(); }));
    EXPECT_EQ(view->picture().toImage().pixelColor(20, 20), Qt::blue);
}

TEST(MessageText, OnlyWebAddressesAreLinks)
{
    const std::pair<const char *, const char *> cases[] = {
        {"看http://a.example/x?y=1吧", "http://a.example/x?y=1"},
        {"(HTTPS://a.example/f_(x)).", "HTTPS://a.example/f_(x)"},
        {"www.a.example, https://b.example!", "http://www.a.example https://b.example"},
        {"file:///etc/passwd javascript:alert(1) ftp://www.a.example mailto:x@www.a.example http:// http://:8/ www....",
         ""},
        {"<a href='file:///x'>x</a>", ""},
    };
    for (const auto &[content, expected] : cases) {
        QStringList links;
        QString whole;
        for (const TextRun &run : messageText::runsOf(content)) {
            whole += run.text;
            if (!run.link.isEmpty())
                links << run.link;
        }
        EXPECT_EQ(links.join(' ').toStdString(), expected);
        EXPECT_EQ(whole.toStdString(), content);
    }
}

TEST(Bubbles, APictureKeepsItsShapeWithinReason)
{
    const std::pair<QSizeF, QSize> cases[] = {
        {{800, 400}, {141, 76}}, {{400, 800}, {81, 136}}, {{9, 9}, {141, 136}},        {{0, 50}, {141, 136}},
        {{-4, 9}, {141, 136}},   {{30000, 1}, {141, 56}}, {{1e308, 1e308}, {141, 136}}};
    for (const auto &[size, bubble] : cases) {
        MessageModel model;
        model.size = size;
        EXPECT_EQ(CPChatImageBubbleView::sizeFor(model), bubble) << size.width();
    }
}

}
