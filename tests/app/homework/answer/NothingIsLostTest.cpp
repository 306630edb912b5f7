#include "platform/base/Texts.h"
#include "tests/app/homework/answer/AnswerTest.h"

#include <QProcess>

using service::Failure;
using testing::ElementsAre;

namespace {

// How far the student has come. Each moment has all answers of those before it.
enum Moment { Chosen, Written, Uploading, Uploaded, Submitting, Accepted };
constexpr const char *names[] = {"Chosen", "Written", "Uploading", "Uploaded", "Submitting", "Accepted"};

class Student : public AnswerTest
{
protected:
    void workUntil(Moment moment)
    {
        open();
        tapIn(page(), ".option", 2);
        ASSERT_TRUE(reaches(2));
        if (moment >= Written) {
            typeIn(turnTo(4), "textarea", 0, "原式 = x + 1");
            ASSERT_TRUE(comesTrue(page(), "!hasUntold()"));
        }
        if (moment >= Uploading)
            draw(100);
        if (moment >= Uploaded) {
            const QString kept = folder().filePath("answers.json");
            ASSERT_TRUE(waitFor([&] {
                QFile file(kept);
                return file.open(QIODevice::ReadOnly) && file.readAll().count("/files/") == 2;
            }));
        }
        if (moment >= Submitting)
            submit();
    }

    void expectOnTheService(Moment moment)
    {
        const std::vector<XGQuestionModel> questions = homeworkdetail::draft(detail("601", "2"));
        ASSERT_EQ(questions.size(), 6);
        EXPECT_EQ(questions[0].quesAnswerModel.answer, "C");
        EXPECT_EQ(questions[3].quesAnswerModel.answer, moment >= Written ? "原式 = x + 1" : "");
        if (moment >= Uploading) {
            EXPECT_THAT(linesIn(questions[3].quesAnswerModel.answer_pic), ElementsAre(100));
        }
    }
};

class NothingIsLost : public Student, public testing::WithParamInterface<Moment>
{
};

// The client of the next test, in a process of its own.
TEST_F(Student, DISABLED_WorksUntilKilled)
{
    const QStringList given = qEnvironmentVariable("TOVANI_STUDENT").split('\n');
    folders::setRoot(given.value(0));
    for (const char *host : {"api", "upload"})
        configuration::set(host, given.value(1));
    settings.set(keys::token, given.value(2));
    ASSERT_NO_FATAL_FAILURE(workUntil(Moment(given.value(3).toInt())));
    const AnswerFolder written("601"); // waits the milliseconds that the disk takes
    std::fputs("\nready\n", stderr);
    (void)waitFor([] { return false; }, 2 * pagePatience);
}

TEST_P(NothingIsLost, WhenTheClientIsKilled)
{
    const Moment moment = GetParam();
    if (moment == Uploading)
        service.fail(uploading, Failure::silence());
    service.fail(saving, moment == Accepted ? Failure::half() : Failure::silence());

    QProcess client;
    QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
    environment.insert(
        "TOVANI_STUDENT",
        QStringList{home.path(), service.address(), settings.text(keys::token), QString::number(moment)}.join('\n'));
    environment.insert("TMPDIR", home.path()); // it will not tidy up
    client.setProcessEnvironment(environment);
    client.setProcessChannelMode(QProcess::MergedChannels);
    client.start(QCoreApplication::applicationFilePath(),
                 {"--gtest_also_run_disabled_tests", "--gtest_filter=Student.DISABLED_WorksUntilKilled"});
    QByteArray output;
    const auto isReady = [&] { return (output += client.readAll()).contains("\nready\n"); };
    ASSERT_TRUE(waitFor([&] { return isReady() || client.state() == QProcess::NotRunning; }, 3 * pagePatience)
                && isReady())
        << output.toStdString();
    ASSERT_TRUE(moment < Uploading || hasCome(moment >= Submitting ? saving : uploading));
    client.kill();
    ASSERT_TRUE(client.waitForFinished());

    service.mend();
    if (moment != Accepted) {
        open();
        EXPECT_THAT(texts(page(), ".chosen > i"), ElementsAre("C"));
        EXPECT_TRUE(moment < Uploading || showsPicture(turnTo(4)));
        submit();
        ASSERT_TRUE(isTold("提交成功")); // which the service says only once
    }
    expectOnTheService(moment);
}

INSTANTIATE_TEST_SUITE_P(Moments, NothingIsLost,
                         testing::Values(Chosen, Written, Uploading, Uploaded, Submitting, Accepted),
                         [](const auto &info) { return names[info.param]; });

TEST_F(Student, MayCloseTheWindowWhileThePhotoOfHisAnswerGoesUp)
{
    service.failOnce(uploading, Failure::slow(700));
    workUntil(Uploading);
    submit();
    QTimer::singleShot(0, &window, &QWidget::close);
    QCoreApplication::exec();
    EXPECT_EQ(service.requests(saving).size(), 1);
    expectOnTheService(Accepted);
}

using NetworkIsCut = Student;

TEST_F(NetworkIsCut, WhileAPictureIsUploaded)
{
    service.fail(uploading, Failure::cut());
    workUntil(Uploading);
    for (const Failure &failure : {Failure::cut(), Failure::error(1, "磁盘已满")}) {
        service.fail(uploading, failure);
        submit();
        ASSERT_TRUE(isTold("有图片还没上传成功"));
    }
    EXPECT_TRUE(service.requests(saving).isEmpty());

    service.fail(uploading, Failure::slow(300));
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    EXPECT_EQ(service.requests(saving).size(), 1);
    expectOnTheService(Uploading);
}

TEST_F(NetworkIsCut, BeforeTheServiceHasTheSubmission)
{
    workUntil(Uploaded);
    const std::pair<Failure, QString> failures[] = {
        {Failure::cut(), Reply(Reply::Failure::Other).failureText()},
        {Failure::error(1, "服务器繁忙"), "服务器繁忙"},
        {Failure::answer(QJsonObject{{"err_no", 0}, {"results", 0}}), "提交失败"}};
    for (const auto &[failure, hint] : failures) {
        service.fail(saving, failure);
        submit();
        ASSERT_TRUE(isTold(hint)) << qPrintable(hints::current());
        EXPECT_TRUE(folder().exists("19004.jpg"));
    }
    leave("放弃"); // the only way out without a network
    ASSERT_TRUE(isTold("作答已保存在本机"));

    service.mend();
    open();
    submit();
    ASSERT_TRUE(isTold("提交成功"));
    expectOnTheService(Submitting);
}

TEST_F(NetworkIsCut, BeforeTheClientHearsThatItWasAccepted)
{
    service.failOnce(saving, Failure::half());
    workUntil(Submitting);
    EXPECT_TRUE(isTold(text("answers.handedIn")));
    EXPECT_EQ(service.requests(saving).size(), 1);
    expectOnTheService(Accepted);
}

}
