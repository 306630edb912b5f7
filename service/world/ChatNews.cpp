#include "service/world/ChatNews.h"

#include <QJsonDocument>

namespace service {
namespace {

constexpr qsizetype mostWaiting = 1000;

}

void ChatNews::setListener(std::unique_ptr<QWebSocket> chatServer)
{
    listener = std::move(chatServer);
    flush();
}

void ChatNews::redNews(const QString &username, const QString &act)
{
    send({{"kind", "command"}, {"to", username}, {"ext", QJsonObject{{"show_type", "red_news"}, {"act", act}}}});
}

void ChatNews::friendship(const QString &one, const QString &other, bool exists)
{
    send({{"kind", "friendship"}, {"one", one}, {"other", other}, {"exists", exists}});
}

void ChatNews::send(const QJsonObject &piece)
{
    if (waiting.size() == mostWaiting)
        waiting.removeFirst();
    waiting << piece;
    flush();
}

void ChatNews::flush()
{
    while (listener && listener->isValid() && !waiting.isEmpty())
        listener->sendTextMessage(QJsonDocument(waiting.takeFirst()).toJson(QJsonDocument::Compact));
}

}
