#pragma once

#include "app/net/XGAsyncRequestManager.h"
#include "tests/app/AppTest.h"

#include <QEventLoop>

/// A test that asks the service one thing after the other.
class NetTest : public AppTest
{
protected:
    template <typename Call>
    static Reply ask(Call call)
    {
        Reply answer(Reply::Failure::Other);
        QEventLoop loop;
        call(Completion{&loop, [&](const Reply &reply) {
                            answer = reply;
                            loop.quit();
                        }});
        loop.exec();
        return answer;
    }
};
