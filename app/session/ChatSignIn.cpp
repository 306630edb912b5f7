#include "app/session/ChatSignIn.h"

#include "app/common/VUDFileHelper.h"
#include "app/session/FriendRequests.h"
#include "app/session/Notifications.h"
#include "app/session/Student.h"
#include "messaging/Chirpa.h"
#include "messaging/config/CPConfigManager.h"
#include "platform/base/Background.h"

using namespace std::chrono_literals;

struct ChatSignIn::Entry {
    CPLoginInfo account;
    QList<Completion> waiting;
    Clock::Duration began = Clock::now();
};

namespace {

CPChatManager &chat() { return Chirpa::sharedInstance().chatManager; }

// The student's account at the messaging engine; an empty one when nobody is signed in.
CPLoginInfo ownAccount()
{
    if (!student::isSignedIn())
        return {};
    return {settings().text(keys::username).toLower(), settings().text(keys::pwd)};
}

// The Clock stands still meanwhile, and the student may go on elsewhere.
std::chrono::seconds timeAsleep()
{
    timespec all{}, awake{};
    clock_gettime(CLOCK_BOOTTIME, &all);
    clock_gettime(CLOCK_MONOTONIC, &awake);
    return std::chrono::seconds(all.tv_sec - awake.tv_sec);
}

bool isSame(const CPLoginInfo &one, const CPLoginInfo &other)
{
    return one.username == other.username && one.password == other.password;
}

bool isSignedInAs(const CPLoginInfo &account)
{
    return chat().loginState() == CPChatManager::LoginState::LoggedIn
        && chat().link.loginState() != XMPPManager::LoginState::LoggedOut // as after a login elsewhere
        && isSame(CPConfigManager::shareManager().loginInfo(), account);
}

// The service may have ended a sign-in that still holds here, or another's messages may have been shown.
void makeRoomFor(const CPLoginInfo &account)
{
    const QString current = CPConfigManager::shareManager().loginAccount();
    const bool isFree = chat().loginState() == CPChatManager::LoginState::LoggedOut
        && (current.isEmpty() || current == account.username);
    if (!isFree)
        chat().logoffWithUnbindDeviceToken(false);
}

// What is stored can be read without a login, whatever the engine remembers of the last one.
void loadStored(const CPLoginInfo &account)
{
    if (account.username.isEmpty() || chat().loginState() != CPChatManager::LoginState::LoggedOut)
        return;
    CPConfigManager::shareManager().takeAccount(account);
    ChatSignIn::loadData();
}

}

ChatSignIn::ChatSignIn(std::function<void()> tryAgain, QObject *parent) : QObject(parent), again(std::move(tryAgain))
{
    connect(&chat().link, &XMPPManager::streamDidAuthenticate, this, [this] { sleptBefore = timeAsleep(); });
    connect(&chat().link, &XMPPManager::streamDidClose, this, [this] { linkClosed = Clock::now(); });
}

bool ChatSignIn::isOwn()
{
    const QString account = CPConfigManager::shareManager().loginAccount();
    return !account.isEmpty() && account == ownAccount().username;
}

bool ChatSignIn::isOfAnother()
{
    const QString account = CPConfigManager::shareManager().loginAccount(), own = ownAccount().username;
    return !account.isEmpty() && !own.isEmpty() && account != own;
}

bool ChatSignIn::isIn() { return isSignedInAs(ownAccount()); }

bool ChatSignIn::wasJustIn() const { return Clock::now() - linkClosed + timeAsleep() - sleptBefore < 5min; }

CPOutcome ChatSignIn::loadData()
{
    const CPOutcome error = chat().importDataToNewDatabase();
    return error ? error : chat().loadDataFromDatabase();
}

void ChatSignIn::showStored()
{
    shown = ownAccount();
    workerPool()->start([this] {
        const std::lock_guard turn(leaving);
        loadStored(shown());
    });
}

void ChatSignIn::enter(const Completion &done, bool isRepetition)
{
    if (!isRepetition)
        again.stop(); // it would only come to the same
    const CPLoginInfo account = ownAccount();
    shown = account;
    if (entry && isSame(entry->account, account)) {
        isRepeated &= isRepetition;
        entry->waiting << done;
        if (!isRepetition)
            hurry();
        return;
    }
    isRepeated = isRepetition;
    entry = std::make_shared<Entry>(account, QList{done});
    inBackground([this, account] { return signIn(account); }, &chat(),
                 std::bind_front(&ChatSignIn::ended, this, entry));
}

// A path that is dead would be given up only after a minute. A far and lossy line takes 13 s.
void ChatSignIn::hurry()
{
    impatience.set(entry->began + 15s - Clock::now(), [this, last = entry] {
        if (entry != last)
            return;
        last->began = Clock::now();
        chat().link.loginAnew();
    });
}

CPLoginResult ChatSignIn::signIn(const CPLoginInfo &account)
{
    std::unique_lock turn(leaving);
    if (!isSame(shown(), account)) // the student has left, or another has come, before its turn
        return {};
    if (isSignedInAs(account))
        return {.info = account};
    makeRoomFor(account);
    loadStored(account);
    turn.unlock();
    const CPLoginResult result = chat().loginWithUsername(account.username, account.password);
    turn.lock();
    if (result.info && CPConfigManager::shareManager().loginAccount() == account.username)
        loadData();
    return result;
}

void ChatSignIn::ended(const std::shared_ptr<Entry> &last, const CPLoginResult &result)
{
    const bool isLatest = entry == last;
    if (isLatest)
        entry.reset();
    const auto tell = [&](const CPOutcome &outcome) {
        for (const Completion &done : last->waiting)
            done(outcome);
    };
    if (!student::isSignedIn() && result.info)
        leave(true, {});
    // The student left, or signed in anew, while the engine was at it.
    if (ownAccount().username != last->account.username || (!result.info && !result.error))
        return tell(errors::TooManyOperationsCancelled);
    if (result.error) {
        student::keepFlags(false);
        if (!result.isRefused() && isLatest) // else it would break off the one that has begun since
            again.later();
        return tell(result.error);
    }
    again.stop();
    Chirpa::sharedInstance().groups.asyncFetchMyGroupsList();
    tell({});
    emit Notifications::instance().loginStateChange(false);
    student::keepFlags(true);
    emit Notifications::instance().loadFriendListData();
}

void ChatSignIn::leave(bool unbindDevice, const Completion &done)
{
    again.stop();
    entry.reset();
    shown = CPLoginInfo();
    const auto left = [done, username = settings().text(keys::username)](const CPOutcome &error) {
        if (error && error->errorCode != errors::NotLogin.code)
            return done(error);
        if (settings().text(keys::username) == username) // else they are the next student's
            FriendRequests::shared().clear();
        settings().set(keys::bLoginCX, 0);
        emit Notifications::instance().loginStateChange(false);
        done({});
    };
    inBackground([this, unbindDevice] { return logoff(unbindDevice); }, &chat(), left);
}

CPOutcome ChatSignIn::logoff(bool unbindDevice)
{
    const std::lock_guard turn(leaving);
    const QString next = shown().username;
    if (!next.isEmpty() && next == CPConfigManager::shareManager().loginAccount())
        return {}; // the place is already that of who has come since
    const CPOutcome error = chat().logoffWithUnbindDeviceToken(unbindDevice).error;
    // Pushes may go on, but nobody who has left stays online.
    return error && unbindDevice ? chat().logoffWithUnbindDeviceToken(false).error : error;
}
