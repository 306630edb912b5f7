#include "platform/device/Sharing.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/Button.h"
#include "platform/ui/Hints.h"
#include "platform/ui/Label.h"
#include "platform/ui/Layout.h"
#include "platform/ui/Panel.h"
#include "platform/ui/PictureView.h"
#include "platform/ui/Pictures.h"
#include "platform/ui/Sheet.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QPainter>

#include <qrencode.h>

#include <memory>

namespace sharing {
namespace {

constexpr int dot = 4; // in pixels
constexpr int margin = 4; // dots; a camera needs them to find the code

/// A null picture when the text is too long for a code.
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

}

bool isInstalled(App app)
{
    return configuration::text("installedApps").split(' ').contains(app == App::WeChat ? "wechat" : "qq");
}

void share(const QString &channel, const Content &content)
{
    const QString address = configuration::isWebAddress(QUrl(content.address)) ? content.address : QString();
    auto *sheet = new Sheet(402);
    auto *ground = new Panel(sheet->panel());
    place(ground, [=] { return sheet->panel()->rect(); });
    const auto addRow = [=](QWidget *view, int left, int top, int height) {
        place(view, [=] { return QRect(left, top, ground->width() - left - theme::margin, height); });
    };

    addRow(new Label(text("share.to").arg(channel), {.size = 16, .alignment = Qt::AlignCenter, .bold = true}, ground),
           theme::margin, 12, 26);
    auto *picture = new PictureView(ground);
    pictures::load(*picture, content.picture, "icon_share");
    picture->setGeometry(theme::margin, 52, 54, 54);
    addRow(new Label(content.title, {.bold = true}, ground), 80, 48, 22);
    addRow(new Label(content.text, {.size = theme::detail, .colour = theme::text, .lines = 2}, ground), 80, 70, 40);

    auto *code = new PictureView(ground);
    code->setPicture(address.isEmpty() ? QPixmap() : codeOf(address));
    addRow(code, theme::margin, 114, 160);
    addRow(new Label(address.isEmpty() ? text("share.noLink") : address,
                     {.size = theme::small, .colour = theme::faint, .alignment = Qt::AlignCenter, .lines = 2}, ground),
           theme::margin, 274, 34);

    auto *copy = new Button(text("share.copy"), filledButton, ground);
    QObject::connect(copy, &Button::clicked, sheet, [=] {
        QGuiApplication::clipboard()->setText(QStringList{content.title, content.text, address}.join('\n').trimmed());
        hints::showSuccess(text("share.copied"));
        sheet->leave();
    });
    addRow(copy, theme::margin, 314, 42);
    auto *cancel = new Button(text("cancel"), {.text = theme::text, .fill = theme::clear}, ground);
    QObject::connect(cancel, &Button::clicked, sheet, [sheet] { sheet->leave(); });
    addRow(cancel, theme::margin, 360, 36);
    sheet->open();
}

}
