// A thousand requests to the service, one after the other, against the same requests on a bare QNetworkAccessManager.

#include "bench/compare.h"

#include "app/net/XGAsyncRequestManager.h"
#include "platform/base/Configuration.h"
#include "platform/base/Folders.h"
#include "service/LocalService.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QHttpMultiPart>
#include <QNetworkReply>
#include <QTemporaryDir>

namespace {

constexpr int many = 1000;

void ask()
{
    // Returns only when the reply has come, so requests never overlap. The reply has to arrive
    // through the event loop: a quit before exec() would be lost.
    QEventLoop loop;
    api().getProblemListWithPage(1, 10, {&loop, [&](const Reply &) { loop.quit(); }});
    loop.exec();
}

void askBare(QNetworkAccessManager &manager, const QNetworkRequest &request, const QVariantMap &fields)
{
    auto *form = new QHttpMultiPart(QHttpMultiPart::FormDataType);
    for (auto field = fields.begin(); field != fields.end(); ++field) {
        QHttpPart part;
        part.setHeader(QNetworkRequest::ContentDispositionHeader, "form-data; name=\"" + field.key() + '"');
        part.setBody(field.value().toString().toUtf8());
        form->append(part);
    }
    QNetworkReply *reply = manager.post(request, form);
    // The manager does not take over the form, which must live as long as the request reads from
    // it. As a child of the reply it goes with the delete below.
    form->setParent(reply);
    QEventLoop loop;
    QObject::connect(reply, &QNetworkReply::finished, &loop, &QEventLoop::quit);
    loop.exec();
    reply->readAll();
    // The loop has returned, so no signal of the reply is still being delivered and it can be
    // deleted directly.
    delete reply;
}

}

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    const QTemporaryDir home;
    folders::setRoot(home.path());
    LocalService service;
    // Set before the URL below is built, so that both ways of asking go to the local service.
    configuration::set("api", service.address());

    QNetworkAccessManager manager;
    const QNetworkRequest request(QUrl(XGAsyncRequestManager::urlPHPString("/user/ask/get_list_s")));
    // The same page and size as in ask().
    const QVariantMap fields = XGAsyncRequestManager::urlParameters({{"page", 1}, {"size", 10}});

    const auto repeat = [](auto ask) {
        return [=] {
            for (int i = 0; i < many; ++i)
                ask();
        };
    };
    compare("1,000 requests", repeat(ask), repeat([&] { askBare(manager, request, fields); }));
}
