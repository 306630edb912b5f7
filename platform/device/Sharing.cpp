#include "platform/device/Sharing.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Sheet.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPainter>

#include <qrencode.h>

#include <memory>

namespace sharing {
namespace {

constexpr int dot = 4;    // in pixels
constexpr int margin = 4; // dots; a camera needs them to find the code

// A null picture when the text is too long for a code.
QPixmap codeOf(const QString &text)
{
    const std::unique_ptr<QRcode, decltype(&QRcode_free)> code(
        QRcode_encodeString(text.toUtf8(), 0, QR_ECLEVEL_M, QR_MODE_8, 1), &QRcode_free);
    if (!code)
        return {};
    const int side = code->width + 2 * margin;
    QPixmap picture(side * dot, side * dot);
    picture.fill(Qt::white);
    QPainter painter(&picture);
    for (int at = 0; at < code->width * code->width; ++at)
        if (code->data[at] & 1)
            painter.fillRect((at % code->width + margin) * dot, (at / code->width + margin) * dot, dot, dot, Qt::black);
    return picture;
}

// What friends would get: the picture, the title and the text, then the link as a code and in letters. In a window
// that is turned to landscape the code gives way.
class SharePage : public Sheet
{
public:
    SharePage(const QString &channel, const Content &content) : Sheet(380), ground(new Panel(panel()))
    {
        place(ground, [this] { return panel()->rect(); });
        addRow(
            new Label(text("share.to").arg(channel), {.size = 16, .alignment = Qt::AlignCenter, .bold = true}, ground),
            12, 26);
        addCard(content);
        addLink(content.address);
        addButton(text("cancel"), outlinedButton, 0, [] {});
        Button *on = addButton(text("share.copy"), filledButton, 1, [content] { copy(content); });
        onKey(this, Qt::Key_Return, [on] { on->click(); });
    }

private:
    static void copy(const Content &content)
    {
        QStringList lines{content.title, content.text, content.address};
        lines.removeAll({});
        QGuiApplication::clipboard()->setText(lines.join('\n'));
        hints::showSuccess(text("share.copied"));
    }

    void addCard(const Content &content)
    {
        constexpr int textLeft = 80;
        auto *picture = new PictureView(ground);
        pictures::load(*picture, content.picture, "icon_share");
        picture->setGeometry(theme::margin, 50, 54, 54);
        addRow(new Label(content.title, {.bold = true}, ground), 48, 22, textLeft);
        addRow(
            new Label(
                content.text,
                {.size = theme::detail, .colour = theme::text, .alignment = Qt::AlignLeft | Qt::AlignTop, .lines = 2},
                ground),
            70, 40, textLeft);
    }

    void addLink(const QString &address)
    {
        auto *code = new PictureView(ground);
        code->setPicture(codeOf(address));
        place(code, [this] { return ground->rect().adjusted(0, 110, 0, -100); });
        addRow(new Label(address,
                         {.size = theme::small, .colour = theme::faint, .alignment = Qt::AlignCenter, .lines = 2},
                         ground),
               -100, 34);
    }

    Button *addButton(const QString &title, const ButtonLook &look, int column, std::function<void()> action)
    {
        auto *button = new Button(title, look, ground);
        connect(button, &Button::clicked, this, [=, this] { leave(action); });
        place(button, [=, this] {
            const int width = (ground->width() - 2 * theme::margin - theme::gap) / 2;
            return QRect(theme::margin + column * (width + theme::gap), ground->height() - 59, width, 44);
        });
        return button;
    }

    // A negative top counts from the bottom.
    void addRow(QWidget *view, int top, int height, int left = theme::margin)
    {
        place(view, [=, this] {
            return QRect(left, top < 0 ? ground->height() + top : top, ground->width() - left - theme::margin, height);
        });
    }

    Panel *ground;
};

}

bool isInstalled(App app)
{
    return configuration::text("installedApps").split(' ').contains(app == App::WeChat ? "wechat" : "qq");
}

void share(const Channel &channel, const Content &content, QObject *owner)
{
    Content shared = content;
    if (!configuration::isWebAddress(QUrl(shared.address)))
        shared.address = configuration::text(channel.app == App::WeChat ? "weChatSharePage" : "qqSharePage");
    if (shared.title.isEmpty())
        shared.title = "Tovani教育";
    (new SharePage(channel.name, shared))->open(owner);
}

}
