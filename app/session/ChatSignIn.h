#pragma once

#include "app/common/Listener.h"
#include "app/session/Retry.h"
#include "messaging/base/CPError.h"
#include "messaging/base/Clock.h"
#include "messaging/base/Shared.h"
#include "messaging/config/SettingsFile.h"

#include <memory>
#include <mutex>

struct CPLoginResult;

/// How messaging follows the student: whose messages are shown, and who is signed in to the engine. One sign-in at a
/// time is under way, nobody comes before the last one has left, and what fails for want of a server is tried again.
class ChatSignIn : public QObject
{
public:
    using Completion = Listener<CPOutcome>;

    /// Others have a say in whether the student may come again, so they tell what trying again means.
    ChatSignIn(std::function<void()> tryAgain, QObject *parent);

    /// Whether what the engine holds is the student's. It may still be the last one's for a while.
    [[nodiscard]] static bool isOwn();
    [[nodiscard]] static bool isOfAnother();

    /// Whether the student is signed in there, also while the link is broken.
    [[nodiscard]] static bool isIn();

    /// Whether the link was well within the last five minutes, those included in which the machine slept.
    [[nodiscard]] bool wasJustIn() const;

    /// Takes over what an older version of the engine stored for its account, and loads what is stored. It waits for
    /// the disk.
    static CPOutcome loadData();

    /// Shows what is stored of the student's messages, which takes no server.
    void showStored();

    /// Signs the student in; who comes while that is under way waits for the same end.
    void enter(const Completion &done, bool isRepetition);
    /// Whether the sign-in that began last was one, which nobody waits for.
    [[nodiscard]] bool isRepetition() const { return isRepeated; }

    /// It counts as done when nobody was signed in there.
    void leave(bool unbindDevice, const Completion &done);

    void tryLater() { again.later(); }
    void stopTrying() { again.stop(); }

private:
    struct Entry;

    void hurry();
    void ended(const std::shared_ptr<Entry> &last, const CPLoginResult &result);

    // For the workers.
    CPLoginResult signIn(const CPLoginInfo &account);
    CPOutcome logoff(bool unbindDevice);

    std::mutex leaving;           // held while somebody leaves the engine, which until then refuses whoever comes
    Shared<CPLoginInfo> shown;    // whose messages are shown, until the student leaves messaging
    std::shared_ptr<Entry> entry; // the sign-in that is under way
    bool isRepeated = false;
    Alarm impatience{this}; // of who waits for the sign-in that is under way
    Clock::Duration linkClosed{}, sleptBefore{};
    Retry again;
};
