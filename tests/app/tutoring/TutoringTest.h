#pragma once

#include "app/home/ADRotateView.h"
#include "app/net/SocketManager.h"
#include "app/tutoring/question/FindTeacherVC.h"
#include "platform/device/MediaDevices.h"
#include "platform/ui/pictures/VideoView.h"
#include "service/tutoring/Lessons.h"
#include "tests/app/wallet/WalletTest.h"

using namespace std::chrono_literals;

/// A student at the home page, with stand-ins for a camera, a microphone that hums and a speaker.
class TutoringTest : public WalletTest
{
protected:
    static inline const QString submission = "/tutoringrpk/tutoring/imgtoteacher",
                                withdrawal = "/tutoringrpk/tutoring/stopFindTeacher",
                                billing = "/tutoring/billing/tutorBriskoBilling";

    ~TutoringTest() override
    {
        if (delegate.customTab)
            delegate.customTab->leave();
    }

    void start(const QString &mobile = "13800000001")
    {
        device::setMediaDevices(true, true);
        device::setCameraAllowed(true);
        configuration::set("classroomLog", "");
        WalletTest::start(mobile);
        delegate.customTab->select(0);
        uid = settings.text(keys::uid);
    }

    static bool sees(const QString &text)
    {
        return waitFor([&] { return findText(text); });
    }

    /// From the home page to the question with its subject.
    void photograph(const QString &subject = "数学", const QString &section = "初中")
    {
        tap(delegate.customTab->findChild<ADRotateView *>());
        ASSERT_TRUE(sees("拍照"));
        ASSERT_TRUE(waitFor([&] { return !stack().top()->findChild<VideoView *>()->picture().isNull(); }));
        touch({"拍照", section, subject, "确定"});
        ASSERT_TRUE(waitFor([] { return SocketManager::defaultSocketManager().isLoginSocket; }));
    }

    /// On to the matching screen, without waiting for the submission's reply.
    void ask(const QString &subject = "数学", const QString &section = "初中")
    {
        photograph(subject, section);
        tapText("连线老师");
        ASSERT_TRUE(waitFor([&] { return stack().find<FindTeacherVC>(); }));
    }

    void changeTerms(const std::function<void(service::TutoringTerms &)> &change)
    {
        service.withLessons([&](service::Lessons &lessons) { change(lessons.school.terms); });
    }

    bool isHome() const { return stack().screens().size() == 1 && !window.isLandscape(); }

    QString uid;
};
