#include "service/world/ChatNews.h"

#include <QJsonDocument>

namespace service {

void ChatNews::setListener(std::unique_ptr<QWebSocket> chatServer)
{
    listener = std::move(chatServer);
    isListening = false;
    QObject::connect(listener.get(), &QWebSocket::textMessageReceived, [this](const QString &latest) {
        waiting.removeIf([&](const QJsonObject &piece) { return piece["number"].toInt() <= latest.toInt(); });
        if (!std::exchange(isListening, true))
            for (const QJsonObject &piece : waiting)
                tell(piece);
    });
}

void ChatNews::redNews(const QString &username, const QString &act)
{
    send({{"kind", "command"}, {"to", username}, {"ext", QJsonObject{{"show_type", "red_news"}, {"act", act}}}});
}

void ChatNews::friendship(const QString &one, const QString &other, bool exists)
{
    send({{"kind", "friendship"}, {"one", one}, {"other", other}, {"exists", exists}});
}

void ChatNews::send(QJsonObject piece)
{
    piece["number"] = ++last;
    waiting << piece;
    if (isListening)
        tell(piece);
}

void ChatNews::tell(const QJsonObject &piece)
{
    if (listener->isValid())
        listener->sendTextMessage(QJsonDocument(piece).toJson(QJsonDocument::Compact));
}

}
