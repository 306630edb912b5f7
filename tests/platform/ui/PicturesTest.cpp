#include "platform/ui/pictures/Pictures.h"
#include "platform/base/Configuration.h"
#include "platform/ui/pictures/IconFont.h"
#include "platform/ui/pictures/PictureLoader.h"
#include "platform/ui/pictures/PictureView.h"
#include "tests/support/Screen.h"

#include <gmock/gmock.h>

#include <QBuffer>
#include <QDir>
#include <QImage>
#include <QJsonDocument>
#include <QJsonObject>
#include <QTcpServer>
#include <QTcpSocket>

namespace {

bool showsSomething(const QPixmap &picture)
{
    const QImage opacity = picture.toImage().convertToFormat(QImage::Format_Alpha8);
    return std::any_of(opacity.constBits(), opacity.constBits() + opacity.sizeInBytes(), [](uchar a) { return a > 0; });
}

TEST(Pictures, EveryEntryOfTheTablesCanBeDrawn)
{
    for (const QFileInfo &table : QDir(":/pictures").entryInfoList({"*.json"})) {
        QFile file(table.filePath());
        ASSERT_TRUE(file.open(QIODevice::ReadOnly));
        QJsonParseError error;
        const QJsonObject entries = QJsonDocument::fromJson(file.readAll(), &error).object();
        EXPECT_EQ(error.error, QJsonParseError::NoError) << qPrintable(table.fileName() + ": " + error.errorString());
        for (auto entry = entries.begin(); entry != entries.end(); ++entry) {
            const QString icon = entry.value().toObject()["icon"].toString();
            EXPECT_TRUE(icon.isEmpty() || !IconFont::instance().glyph(icon).isEmpty())
                << qPrintable(entry.key() + " asks for an icon that the font lacks: " + icon);
            EXPECT_TRUE(showsSomething(pictures::named(entry.key(), {24, 24}))) << qPrintable(entry.key());
        }
    }
}

TEST(Colours, ComeFromSixDigitsOrNone)
{
    struct Case {
        const char *text;
        QColor colour;
    };
    const QColor orange(245, 160, 0);
    for (const auto &[text, colour] : {Case{"f5a000", orange},
                                       {"#F5A000", orange},
                                       {"0xf5a000", orange},
                                       {" F5A000\n", orange},
                                       {"0X#f5a000", orange},
                                       {"#0xf5a000", theme::clear},
                                       {"FFF", theme::clear},
                                       {"#1234567", theme::clear},
                                       {"", theme::clear},
                                       {"-f5a00", theme::clear}})
        EXPECT_EQ(colorWithHexString(text), colour) << text;
}

// Answers every request with the same picture, and counts them.
class PictureServer : public QTcpServer
{
public:
    PictureServer()
    {
        listen(QHostAddress::LocalHost);
        configuration::set("plainHttpHosts", "127.0.0.1");
        QImage red(40, 20, QImage::Format_RGB32);
        red.fill(Qt::red);
        QBuffer buffer(&file);
        red.save(&buffer, "PNG");
        connect(this, &QTcpServer::newConnection, this, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, socket, [this, socket] {
                socket->readAll();
                ++requests;
                socket->write("HTTP/1.1 200 OK\r\nContent-Type: image/png\r\nConnection: close\r\nContent-Length: "
                              + QByteArray::number(file.size()) + "\r\n\r\n" + file);
                socket->disconnectFromHost();
            });
        });
    }

    QString address(const QString &name) const { return QString("http://127.0.0.1:%1/%2").arg(serverPort()).arg(name); }

    QByteArray file;
    int requests = 0;
};

TEST(PictureView, LeavesNothingOutOfAPhotoThatIsMuchLarger)
{
    QImage stripes(1024, 1024, QImage::Format_RGB32);
    for (int y = 0; y < stripes.height(); ++y)
        for (int x = 0; x < stripes.width(); ++x)
            stripes.setPixel(x, y, x % 8 < 4 ? qRgb(0, 0, 0) : qRgb(255, 255, 255));
    PictureView view;
    view.resize(50, 50);
    view.setPicture(QPixmap::fromImage(stripes));
    for (int radius : {0, 25}) {
        view.setRadius(radius);
        const QImage shown = view.grab().toImage();
        for (int x = 10; x < 40; ++x)
            EXPECT_NEAR(qGray(shown.pixel(x, 25)), 127, 30) << x << ' ' << radius;
    }
}

TEST(PictureView, ShowsTheSecondOfTwoLargePhotosOfTheSameSize)
{
    PictureView view;
    view.resize(50, 50);
    QPixmap photo(1024, 1024);
    for (const QColor colour : {Qt::red, Qt::blue}) {
        photo.fill(colour);
        view.setPicture(photo);
        EXPECT_EQ(view.grab().toImage().pixelColor(25, 25), colour);
    }
}

TEST(WebPictures, ArriveOnceForAllWhoAsk)
{
    PictureServer server;
    PictureView first;
    PictureView second;
    pictures::load(first, server.address("head.png"), "person_tovani");
    pictures::load(second, server.address("head.png"), "person_tovani");
    EXPECT_EQ(first.name(), "person_tovani");
    ASSERT_TRUE(waitFor([&] { return !first.picture().isNull() && !second.picture().isNull(); }));
    EXPECT_EQ(first.picture().size(), QSize(40, 20));
    EXPECT_EQ(server.requests, 1);

    PictureView later;
    pictures::load(later, server.address("head.png"), "person_tovani");
    EXPECT_FALSE(later.picture().isNull());
}

TEST(WebPictures, OfFourPeopleAreKeptAlsoWhenTheyAreLargePhotos)
{
    PictureServer server;
    QImage photo(3264, 2448, QImage::Format_Grayscale8);
    photo.fill(Qt::gray);
    QBuffer file;
    ASSERT_TRUE(photo.save(&file, "jpeg"));
    server.file = file.data();
    const auto portrait = [&](int person) { return server.address(QString("portrait-%1.jpg").arg(person)); };
    for (int person = 0; person < 4; ++person) {
        PictureView view;
        pictures::load(view, portrait(person));
        ASSERT_TRUE(waitFor([&] { return !view.picture().isNull(); }));
    }
    for (int person = 0; person < 4; ++person) {
        PictureView view;
        pictures::load(view, portrait(person));
        EXPECT_FALSE(view.picture().isNull()) << person;
    }

    std::array<PictureView, 8> rows; // of a list that is loaded twice
    for (const bool again : {false, true})
        for (int person = 0; person < 8; ++person) {
            pictures::load(rows[person], portrait(person));
            EXPECT_TRUE(again ? !rows[person].picture().isNull()
                              : waitFor([&] { return !rows[person].picture().isNull(); }));
        }
    pictures::load(rows[0], portrait(8));
    EXPECT_TRUE(rows[0].picture().isNull()) << "a row that is used again shows nobody else's face";
}

TEST(WebPictures, ComeTooLateForAViewThatShowsAnother)
{
    PictureServer server;
    PictureView reused;
    PictureView other;
    pictures::load(reused, server.address("late.png"), "person_tovani");
    reused.setPicture("nav_back");
    pictures::load(other, server.address("late.png"));
    ASSERT_TRUE(waitFor([&] { return !other.picture().isNull(); }));
    EXPECT_EQ(reused.name(), "nav_back");
}

TEST(WebPictures, LeaveThePlaceholderWhenTheyCannotBeHad)
{
    for (const char *address : {"", "pic.jpg", "file:///etc/hostname", "javascript:alert(1)", "http://127.0.0.1:1/a"}) {
        PictureView view;
        pictures::load(view, address, "person_tovani");
        EXPECT_FALSE(waitFor([&] { return !view.picture().isNull(); }, 50)) << address;
        EXPECT_EQ(view.name(), "person_tovani") << address;
    }
}

TEST(WebPictures, AreOnlyOfTheUsualKindsAndSizes)
{
    const auto encoded = [](const char *format, QSize size = {4, 2}) {
        QImage picture(size, QImage::Format_Mono);
        picture.fill(0);
        QBuffer file;
        EXPECT_TRUE(picture.save(&file, format)) << format;
        return file.data();
    };
    const QByteArray drawing = "<svg xmlns='http://www.w3.org/2000/svg' width='4' height='2'/>";
    const std::pair<QByteArray, int> widths[] = {
        {encoded("png"), 4},
        {encoded("jpeg"), 4},
        {encoded("webp"), 4},
        {QByteArray::fromBase64("R0lGODlhAQABAIAAAAAAAP///yH5BAEAAAAALAAAAAABAAEAAAIBRAA7"), 1},
        {encoded("png", {9000, 600}), 7932},
        {encoded("png", {9000, 9000}), 0},
        {encoded("bmp"), 4},
        {drawing, 0},
        {"GIF89a" + drawing, 0},
    };
    PictureServer server;
    for (const auto &[file, width] : widths) {
        server.file = file;
        std::optional<int> decoded;
        PictureLoader::instance().fetch(server.address(QString("%1.png").arg(server.requests)), &server,
                                        [&](const QPixmap &picture) { decoded = picture.width(); });
        ASSERT_TRUE(waitFor([&] { return decoded.has_value(); }));
        EXPECT_EQ(decoded, width) << "picture " << server.requests;
    }
}

}
