#include "platform/base/Configuration.h"
#include "platform/pictures/PictureEncoding.h"
#include "service/LocalService.h"

#include <gtest/gtest.h>

#include <QHttpMultiPart>
#include <QJsonDocument>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QSignalSpy>

class RestInterface : public testing::Test
{
protected:
    RestInterface() { signIn("stu10001", "im-10001"); }

    void signIn(const char *username, const char *password)
    {
        const QJsonObject account{{"grant_type", "password"}, {"username", username}, {"password", password}};
        QNetworkRequest request = at("token");
        request.setHeader(QNetworkRequest::ContentTypeHeader, "application/json");
        const QJsonObject answer = json(network.post(request, QJsonDocument(account).toJson()));
        authorization = "Bearer " + answer["access_token"].toString().toUtf8();
    }

    QNetworkRequest at(const QString &path) const
    {
        const QString root = service.address() + "/" + configuration::text("messagingAppKey").replace('#', '/') + "/";
        QNetworkRequest request(path.startsWith("http") ? path : root + path);
        request.setRawHeader("Authorization", authorization);
        return request;
    }

    static QByteArray bytes(QNetworkReply *reply)
    {
        QSignalSpy(reply, &QNetworkReply::finished).wait();
        reply->deleteLater();
        return reply->error() == QNetworkReply::NoError ? reply->readAll() : "refused";
    }

    static QJsonObject json(QNetworkReply *reply) { return QJsonDocument::fromJson(bytes(reply)).object(); }

    const LocalService service;
    QNetworkAccessManager network;
    QByteArray authorization;
};

TEST_F(RestInterface, GivesAFileToWhoKnowsItsSecretWholeOrSmall)
{
    QImage blue(1200, 900, QImage::Format_RGB32);
    blue.fill(Qt::blue);
    const QByteArray picture = jpegOf(blue, 80);
    auto *form = new QHttpMultiPart(QHttpMultiPart::FormDataType);
    QHttpPart part;
    part.setHeader(QNetworkRequest::ContentDispositionHeader, "form-data; name=\"file\"; filename=\"a.jpg\"");
    part.setBody(picture);
    form->append(part);
    QNetworkReply *reply = network.post(at("chatfiles"), form);
    form->setParent(reply);
    const QJsonObject kept = json(reply), file = kept["entities"][0].toObject();

    const QString address = kept["uri"].toString() + "/" + file["uuid"].toString();
    EXPECT_EQ(bytes(network.get(at(address))), picture) << "its owner needs no secret";

    signIn("stu10002", "im-10002");
    QNetworkRequest request = at(address);
    EXPECT_EQ(bytes(network.deleteResource(request)), "refused");
    EXPECT_EQ(bytes(network.get(request)), "refused");
    request.setRawHeader("share-secret", file["share-secret"].toString().toUtf8());
    EXPECT_EQ(bytes(network.get(request)), picture);
    request.setRawHeader("thumbnail", "true");
    EXPECT_EQ(QImage::fromData(bytes(network.get(request))).size(), QSize(360, 270));
}

TEST_F(RestInterface, TellsOfGroupsAndTheirMembers)
{
    EXPECT_EQ(json(network.get(at("users/stu10001/joined_chatgroups")))["data"][0]["name"], "初三(2)班");
    EXPECT_EQ(json(network.get(at("chatgroups/3001?version=v2&needmembers=true")))["data"][0]["member"][0], "stu10001");
    EXPECT_EQ(json(network.get(at("chatgroups/3001/users")))["data"][0]["owner"], "tea20001");
    EXPECT_EQ(bytes(network.get(at("users/stu10002"))), "refused");
}
