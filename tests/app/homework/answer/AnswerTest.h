#pragma once

#include "app/homework/answer/DrawWallView.h"
#include "app/homework/answer/XGHomeworkScrollVC.h"
#include "app/homework/list/HomeworkDetail.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/scrolling/PageView.h"
#include "tests/app/homework/SignedInTest.h"
#include "tests/app/homework/question/Pages.h"

#include <QAbstractButton>
#include <QDir>
#include <QJsonDocument>

/// A student who answers homework. Number 601 has two choices, blanks (19003), something to work out (19004), three
/// sub-questions (19006) and a proof.
class AnswerTest : public SignedInTest
{
protected:
    static constexpr const char *saving = "/optimize/optimize/homeworkSave", *uploading = "/upload";

    ~AnswerTest() override { AnswerFolder("601").remove(); }

    QJsonObject detail(const QString &id, const QString &mode)
    {
        std::optional<QJsonObject> results;
        const auto done = [&](const Reply &reply) { results = reply.response["results"].toObject(); };
        api().getHomeworkDetailWithHomeworkID(id, mode, {&window, done});
        EXPECT_TRUE(waitFor([&] { return results.has_value(); }));
        return results.value_or(QJsonObject());
    }

    /// With the draft that the service has, if any.
    void open(const QString &id = "601") { open(id, homeworkdetail::draft(detail(id, "2"))); }

    void open(const QString &id, std::vector<XGQuestionModel> questions)
    {
        CommonModel homework;
        homework.homework_ID = id;
        homework.subject_id = 2;
        hints::hide();
        stack->push(pager = new XGHomeworkScrollVC(homework, std::move(questions)));
    }

    PageView *pages() const { return pager->findChild<PageView *>(); }
    WebPage *page() const { return static_cast<WebPage *>(pages()->pageAt(pages()->current())); }
    /// And it lies still: a tap on a moving page only stops it.
    [[nodiscard]] bool reaches(int number)
    {
        return waitFor([&] { return pages()->offset() == (number - 1) * pages()->width(); });
    }

    WebPage *turnTo(int number)
    {
        qobject_cast<QAbstractButton *>(findText(QString::number(number), pager))->click();
        EXPECT_TRUE(reaches(number));
        EXPECT_TRUE(comesTrue(page(), element("main > *")));
        return page();
    }

    DrawWallView *paper()
    {
        const auto find = [this] { return window.findChildren<DrawWallView *>().value(0); };
        EXPECT_TRUE(waitFor([&] { return find() && find()->isVisible(); }));
        return find();
    }

    /// A line across the scratch paper at a height, as the answer to a written part of the page.
    void draw(int y, int part = 0)
    {
        const QString picture = element(".picture img", part) + ".src";
        const QString before = run(page(), picture).toString();
        tapIn(page(), ".paper", part);
        drag(paper(), {20, y}, {300, y});
        ASSERT_TRUE(tapText("保存"));
        ASSERT_TRUE(comesTrue(page(), QString("%1 !== '%2'").arg(picture, before)));
    }

    void leave(const QString &choice)
    {
        hints::hide();
        pager->navigationItem().left->tapped();
        ASSERT_TRUE(tapText(choice));
    }

    void submit()
    {
        hints::hide();
        ASSERT_TRUE(tapText("提交"));
    }

    [[nodiscard]] static bool isTold(const QString &hint)
    {
        return waitFor([&] { return hints::current().contains(hint); });
    }

    [[nodiscard]] bool hasCome(const QString &path, int count = 1)
    {
        return waitFor([&] { return service.requests(path).size() >= count; });
    }

    QJsonDocument sent() { return QJsonDocument::fromJson(service.requests(saving).last()["questions"].toUtf8()); }

    /// The heights, in steps of 100 points, at which a drawing on the service has a line.
    std::vector<int> linesIn(const QString &address)
    {
        std::optional<QImage> drawing;
        PictureLoader::instance().fetch(address, &window, [&](const QPixmap &picture) { drawing = picture.toImage(); });
        EXPECT_TRUE(waitFor([&] { return drawing.has_value(); }));
        std::vector<int> lines;
        for (int y = 100; drawing && 2 * y < drawing->height(); y += 100)
            if (qGray(drawing->pixel(320, 2 * y)) > 200)
                lines.push_back(y);
        return lines;
    }

    static QDir folder() { return folders::temporary() + "/10001/BufferData/homework/601"; }

    QPointer<XGHomeworkScrollVC> pager;
};
