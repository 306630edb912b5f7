#include "app/net/CodeToken.h"

#include "app/common/VUDFileHelper.h"
#include "app/net/XGAsyncRequestManager.h"

Completion CodeToken::keptFor(const Completion &screen)
{
    underWay.insert(++asked);
    const auto keep = [=, this, request = asked, student = settings().text(keys::uid)](const Reply &reply) {
        underWay.erase(request);
        const QString token = reply.results("verify_token").toString();
        const bool isNews = request > answered && student == settings().text(keys::uid);
        if (isNews && (reply.isLost || !token.isEmpty())) {
            answered = request;
            settings().set(key, token);
        }
        if (screen.owner)
            screen(reply);
        else if (request == asked && !reply.isSuccess()) // who has come back waits for it
            api().showProgressHUDWith(reply);
    };
    return {&api(), keep};
}

bool CodeToken::exists() const { return settings().contains(key); }

QString CodeToken::value() const { return settings().text(key); }

void CodeToken::forget()
{
    answered = asked;
    settings().remove(key);
}
