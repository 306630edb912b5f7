#include "service/messaging/RestInterface.h"

#include "platform/base/Configuration.h"
#include "platform/pictures/PictureEncoding.h"
#include "platform/pictures/PictureFile.h"
#include "service/base/Friendship.h"
#include "service/messaging/Groups.h"

#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QJsonDocument>
#include <QUuid>

namespace service {
namespace {

using Fields = QJsonObject;

QString newId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }

Response refusal(int status, const QString &error) { return json({{"error", error}}, status); }

Response entity(const Fields &entity) { return json({{"entities", QJsonArray{entity}}}); }

// As large as a screen shows it beside a message. A small picture stays as it is, and so does what is none, as for
// those who encrypt.
QByteArray thumbnailOf(const QByteArray &data)
{
    constexpr QSize largest(360, 360);
    const PictureFile picture(data);
    if (picture.size().boundedTo(largest) == picture.size())
        return data;
    const QImage small = picture.read(picture.size().scaled(largest, Qt::KeepAspectRatio));
    return small.isNull() ? data : jpegOf(small, 80);
}

class RestInterface
{
public:
    explicit RestInterface(World &world) : world(world) {}

    // The path as it follows the application key: "users/bob".
    Response answer(const Request &request, const QString &path);
    // For the chat server: whether the "username" exists, and whether the "password" is accepted.
    Response account(const Request &request);
    // The logs that a client sends belong to nobody: only who can read the state folder has them.
    Response keepLogs(const Request &request) { return keepFile({request, {}, {}}); }

private:
    struct Asker {
        const Request &request;
        QStringList path; ///< without the name of the collection: "bob", "joined_chatgroups"
        QString username; ///< whose token came along; empty when none did
    };

    Response token(const Fields &fields);
    Response registerAccount(const Fields &fields);
    Response registerDevice(const Fields &fields);
    Response user(const Asker &asker);
    Response file(const Asker &asker);
    Response keepFile(const Asker &asker);

    bool isAccount(const QString &username);
    bool isPassword(const QString &username, const QString &password);

    World &world;
    Groups groups{world.store};
    QMap<QString, QString> tokens; ///< user names by token
};

Response RestInterface::answer(const Request &request, const QString &path)
{
    const QStringList parts = path.split('/');
    const Fields fields = QJsonDocument::fromJson(request.body).object();
    if (path == "token" && request.method == "POST")
        return token(fields);
    if (path == "users" && request.method == "POST")
        return registerAccount(fields);
    if (path == "devices" && request.method == "POST")
        return registerDevice(fields);

    const Asker asker{request, parts.mid(1), tokens.value(request.headers["authorization"].section("Bearer ", 1))};
    if (asker.username.isEmpty())
        return refusal(401, "unauthorized");
    if (parts[0] == "users")
        return user(asker);
    if (parts[0] == "chatfiles")
        return request.method == "POST" ? keepFile(asker) : file(asker);
    if (const std::optional<Response> answer = groups.answer(request, parts, asker.username))
        return *answer;
    return refusal(404, "service_resource_not_found");
}

Response RestInterface::account(const Request &request)
{
    const Fields fields = QJsonDocument::fromJson(request.body).object();
    const QString username = fields["username"].toString();
    return json({{"exists", isAccount(username)}, {"accepted", isPassword(username, fields["password"].toString())}});
}

bool RestInterface::isAccount(const QString &username)
{
    return world.store.withUserCode(username) || !world.store.shared.entry("chatAccounts", username).isEmpty();
}

bool RestInterface::isPassword(const QString &username, const QString &password)
{
    if (const Person *person = world.store.withUserCode(username))
        return !password.isEmpty() && person->text("pwd") == password;
    return Person(world.store.shared.entry("chatAccounts", username)).hasSecret("pwd", password);
}

Response RestInterface::token(const Fields &fields)
{
    const QString username = fields["username"].toString();
    if (!isAccount(username))
        return refusal(404, "organization_application_not_found");
    if (fields["grant_type"] != "password" || !isPassword(username, fields["password"].toString()))
        return refusal(400, "invalid_grant");
    const QString token = newId();
    tokens[token] = username;
    return json({{"access_token", token}, {"expires_in", 604800}, {"user", Fields{{"username", username}}}});
}

Response RestInterface::registerAccount(const Fields &fields)
{
    const QString username = fields["username"].toString(), password = fields["password"].toString();
    if (username.isEmpty() || password.isEmpty() || username != username.toLower())
        return refusal(400, "illegal_argument");
    // Clients obey the service's own name.
    if (isAccount(username) || username == configuration::text("CHIRPA_SERVICE_SENDER"))
        return refusal(400, "duplicate_unique_property_exists");
    Person account;
    account.setSecret("pwd", password);
    world.store.shared.setEntry("chatAccounts", username, account.document);
    world.store.save();
    return entity({{"username", username}});
}

Response RestInterface::registerDevice(const Fields &fields)
{
    const QString name = fields["name"].toString();
    if (name.isEmpty())
        return refusal(400, "illegal_argument");
    if (!world.store.shared.entry("chatDevices", name).isEmpty())
        return refusal(400, "duplicate_unique_property_exists");
    world.store.shared.setEntry("chatDevices", name, fields);
    world.store.save();
    return entity(fields);
}

// What the user set for push notifications lies in the user's record, so everyone reads and writes their own only.
Response RestInterface::user(const Asker &asker)
{
    if (asker.path.value(0) != asker.username)
        return refusal(403, "forbidden");
    if (asker.path.value(1) == "joined_chatgroups")
        return groups.joinedBy(asker.username);

    Fields record = world.store.shared.entry("chatUsers", asker.username);
    record["username"] = asker.username;
    if (asker.request.method == "PUT") {
        const Fields changes = QJsonDocument::fromJson(asker.request.body).object();
        for (auto change = changes.begin(); change != changes.end(); ++change)
            record[change.key()] = change.value();
        world.store.shared.setEntry("chatUsers", asker.username, record);
        world.store.save();
    }
    return entity(record);
}

Response RestInterface::keepFile(const Asker &asker)
{
    const QString id = newId(), secret = newId(), folder = world.store.folder + "/chatfiles";
    QFile file(folder + "/" + id);
    const QByteArray data = asker.request.files.value(0).data;
    if (asker.request.files.isEmpty())
        return refusal(400, "illegal_argument");
    if (!QDir().mkpath(folder) || !file.open(QFile::WriteOnly) || file.write(data) != data.size())
        return refusal(500, "file_not_kept");
    world.store.shared.setEntry("chatFiles", id, {{"secret", secret}, {"owner", asker.username}});
    world.store.save();
    return json({{"uri", world.address + asker.request.path},
                 {"entities", QJsonArray{Fields{{"uuid", id}, {"type", "chatfile"}, {"share-secret", secret}}}}});
}

// Who knows a file's secret may have it; its owner needs none, and may delete it.
Response RestInterface::file(const Asker &asker)
{
    const QString id = asker.path.value(0);
    const Fields kept = world.store.shared.entry("chatFiles", id);
    if (kept.isEmpty())
        return refusal(404, "service_resource_not_found");
    const bool isDeletion = asker.request.method == "DELETE";
    if (kept["owner"] != asker.username && (isDeletion || kept["secret"] != asker.request.headers["share-secret"]))
        return refusal(403, "forbidden");
    QFile file(world.store.folder + "/chatfiles/" + id);
    if (isDeletion) {
        const bool isGone = file.remove() && world.store.shared.removeEntry("chatFiles", id);
        world.store.save();
        return isGone ? entity({{"uuid", id}}) : refusal(500, "file_not_deleted");
    }
    if (!file.open(QFile::ReadOnly))
        return refusal(404, "service_resource_not_found");
    const bool isThumbnail = asker.request.headers["thumbnail"] == "true";
    return {200, isThumbnail ? thumbnailOf(file.readAll()) : file.readAll(), "application/octet-stream"};
}

// For the chat server: by user name whether each is a friend of "username". Of its "contacts", those who are only
// accounts of the chat are left to it.
Response friends(Store &store, const Request &request)
{
    const Fields fields = QJsonDocument::fromJson(request.body).object();
    const Person *person = store.withUserCode(fields["username"].toString());
    Fields known;
    for (const QString &name : person ? fields["contacts"].toObject().keys() : QStringList())
        if (store.withUserCode(name))
            known[name] = false;
    for (const QString &uid : person ? person->table("friends").keys() : QStringList())
        if (const Person *other = store.person(uid))
            known[other->text("username")] = true;
    return json(known);
}

// The chat server tells whether a friendship of "one" and "other" "exists" now.
Response friendship(Store &store, const Request &request)
{
    const Fields fields = QJsonDocument::fromJson(request.body).object();
    Person *one = store.withUserCode(fields["one"].toString()), *other = store.withUserCode(fields["other"].toString());
    if (one && other)
        setFriendship(*one, *other, fields["exists"].toBool());
    store.save();
    return json(Fields());
}

Response servers(const World &world)
{
    const auto entry = [&](const QString &key) {
        return world.servers.contains(key) ? world.servers[key].toVariant().toString() : configuration::text(key);
    };
    const QString here =
        QString("<hosts><host><ip>%1</ip><protocol>http</protocol></host></hosts>").arg(world.address.section("//", 1));
    const QString im = QString("<hosts><host><ip>%1</ip><port>%2</port></host></hosts>")
                           .arg(entry("CHIRPA_IM_ADDRESS"), entry("CHIRPA_IM_PORT"));
    return {200,
            QString("<?xml version=\"1.0\" encoding=\"UTF-8\"?><ebs><file_version>1</file_version>"
                    "<valid_before>%3</valid_before><resolver>%1</resolver><im>%2</im><rest>%1</rest></ebs>")
                .arg(here, im)
                .arg(QDateTime::currentSecsSinceEpoch() + 24 * 60 * 60)
                .toUtf8(),
            "text/xml"};
}

}

void serveMessaging(HttpServer &server, World &world)
{
    const QString root = "/" + configuration::text("messagingAppKey").replace('#', '/') + "/";
    const auto rest = std::make_shared<RestInterface>(world);
    server.handlers[root] = [=](const Request &request) {
        return rest->answer(request, request.path.mid(root.size()));
    };
    server.handlers["/chirpa/logger/chatfiles"] = [=](const Request &request) { return rest->keepLogs(request); };
    server.handlers["/chirpa/logger/devicelogs"] = [&](const Request &request) {
        const Fields report = QJsonDocument::fromJson(request.body).object();
        world.store.shared.addEntry("chatLogs", report);
        world.store.save();
        return entity(report);
    };
    server.handlers["/chat-server/account"] = [=](const Request &request) { return rest->account(request); };
    server.socketHandlers["/chat-server/news"] = [&](auto socket) { world.chatNews.setListener(std::move(socket)); };
    server.handlers["/chat-server/friends"] = [&](const Request &request) { return friends(world.store, request); };
    server.handlers["/chat-server/friendship"] = [&](const Request &request) {
        return friendship(world.store, request);
    };
    server.handlers["/" + configuration::text("CHIRPA_DNS_SERVER_ID") + "/server.xml"] = [&](const Request &) {
        return servers(world);
    };
}

}
