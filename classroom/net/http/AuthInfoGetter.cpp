#include "classroom/net/http/AuthInfoGetter.h"

#include "classroom/base/ThreadManager.h"
#include "classroom/net/http/HttpUrl.h"

#include <map>
#include <mutex>
#include <utility>
#include <vector>

namespace {

struct Waiter {
    std::weak_ptr<const CAuthInfoGetter::Told> told;
    std::shared_ptr<CThreadWrapper> thread;
};

} // namespace

struct CAuthInfoGetter::State {
    std::mutex mutex;
    Dialog dialog;
    std::map<std::shared_ptr<CHttpProxyInfo>, std::vector<Waiter>> waiting;
    std::map<std::string, std::shared_ptr<CHttpProxyInfo>> servers;
};

// One open dialog. It is answered at the latest when the application lets go of it.
class CAuthInfoGetter::Question
{
public:
    Question(std::shared_ptr<State> state, std::shared_ptr<CHttpProxyInfo> record)
        : state(std::move(state)), record(std::move(record))
    {
    }
    ~Question() { Answer(std::nullopt); }

    void Answer(const std::optional<HttpCredentials> &credentials)
    {
        std::unique_lock lock(state->mutex);
        if (std::exchange(answered, true))
            return; // those who wait now wait for a later dialog
        const auto found = state->waiting.extract(record);
        lock.unlock();
        const bool given = credentials && !credentials->userName.empty();
        if (given)
            record->SetCredentials(*credentials);
        for (const Waiter &waiter : found.mapped())
            waiter.thread->GetMsgQueue().Post([told = waiter.told, given] {
                if (const auto wanted = told.lock())
                    (*wanted)(given);
            });
    }

private:
    const std::shared_ptr<State> state;
    const std::shared_ptr<CHttpProxyInfo> record;
    bool answered = false;
};

CAuthInfoGetter::CAuthInfoGetter() : state(std::make_shared<State>()) {}

void CAuthInfoGetter::SetDialog(Dialog dialog)
{
    const std::lock_guard lock(state->mutex);
    state->dialog = std::move(dialog);
}

CAuthInfoGetter::Request CAuthInfoGetter::AsyncGet(std::shared_ptr<CHttpProxyInfo> record, const std::string &realm,
                                                   Told told)
{
    const auto request = std::make_shared<const Told>(std::move(told));
    std::unique_lock lock(state->mutex);
    std::vector<Waiter> &waiters = state->waiting[record];
    waiters.push_back({request, CThreadManager::GetCurrentThread()});
    const bool first = waiters.size() == 1;
    const Dialog dialog = state->dialog;
    lock.unlock();
    if (!first)
        return request;

    const auto question = std::make_shared<Question>(state, record);
    const std::string prompt = record->GetHost() + ":" + std::to_string(record->GetPort()) + "\n" + realm;
    if (const auto main = CThreadManager::Instance().GetMainThread(); main && dialog)
        main->GetMsgQueue().Post([dialog, prompt, question] {
            dialog(prompt, [question](const auto &credentials) { question->Answer(credentials); });
        });
    return request;
}

std::shared_ptr<CHttpProxyInfo> CAuthInfoGetter::GetServer(const CHttpUrl &url)
{
    const std::lock_guard lock(state->mutex);
    auto &server = state->servers[url.GetScheme() + "://" + url.GetHostPort(true)];
    if (!server)
        server = std::make_shared<CHttpProxyInfo>(url.GetHost(), url.GetPort(), ProxyType::Http);
    return server;
}
