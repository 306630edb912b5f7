#pragma once

#include "classroom/net/http/HttpProxyInfo.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>

class CHttpUrl;

/// Asks the person at the screen for name and password, when a server or a proxy wants to know them, while the threads
/// of the engine go on. Use CSingletonT<CAuthInfoGetter>::Instance().
class CAuthInfoGetter
{
public:
    /// The application's part, on the main thread: show the prompt, and call `answer` once the person is done, with
    /// nothing when they would rather not. Letting go of `answer` uncalled means the same.
    using Answer = std::function<void(std::optional<HttpCredentials> credentials)>;
    using Dialog = std::function<void(const std::string &prompt, Answer answer)>;

    CAuthInfoGetter();
    void SetDialog(Dialog dialog);

    /// Puts the credentials into the record and tells the asking thread whether there are any. One dialog serves all
    /// who ask for the same record. Dropping the request withdraws it.
    using Told = std::function<void(bool given)>;
    using Request = std::shared_ptr<const Told>;
    [[nodiscard]] Request AsyncGet(std::shared_ptr<CHttpProxyInfo> record, const std::string &realm, Told told);

    /// The record of the server behind an address, which keeps its credentials between connections.
    [[nodiscard]] std::shared_ptr<CHttpProxyInfo> GetServer(const CHttpUrl &url);

private:
    struct State;
    class Question;

    /// Shared with a dialog that is still open when the engine ends.
    const std::shared_ptr<State> state;
};
