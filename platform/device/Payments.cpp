#include "platform/device/Payments.h"

#include "platform/base/Configuration.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/controls/Panel.h"
#include "platform/ui/screens/Alert.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/Sheet.h"

#include <QCoreApplication>
#include <QJsonDocument>
#include <QJsonObject>
#include <QNetworkAccessManager>
#include <QNetworkReply>

namespace payments {
namespace {

enum class Outcome { Paid, Failed, Cancelled, Unknown };
using Answer = std::function<void(Outcome)>;

struct Order {
    QString program, subject, amount, notify;
};

// Paid is only what the service knows to be paid.
void pay(const QString &notify, QObject *owner, const Answer &answered)
{
    static auto *network = new QNetworkAccessManager(QCoreApplication::instance());
    const QUrl url(notify);
    if (!configuration::allows(url))
        return answered(Outcome::Failed);
    auto *waiter = new QObject(owner); // the owner may have progress of its own
    hints::showProgress(text("pay.running"), waiter);
    QNetworkRequest request(url);
    request.setTransferTimeout();
    QNetworkReply *reply = network->get(request);
    QObject::connect(reply, &QNetworkReply::finished, reply, &QObject::deleteLater);
    QObject::connect(reply, &QNetworkReply::finished, waiter, [=] {
        hints::endProgress(waiter);
        waiter->deleteLater();
        // It comes as a number or as a text.
        const QString err_no = QJsonDocument::fromJson(reply->readAll())["err_no"].toVariant().toString();
        if (err_no.isEmpty()) { // the service may have taken note all the same
            Alert{.title = text("prompt"), .message = text("pay.unknown")}.show();
            return answered(Outcome::Unknown);
        }
        answered(err_no == "0" ? Outcome::Paid : Outcome::Failed);
    });
}

void ask(const Order &order, QObject *owner, const Answer &answered)
{
    auto *sheet = new Sheet(306);
    auto *ground = new Panel(sheet->panel());
    place(ground, [=] { return sheet->panel()->rect(); });
    const auto addRow = [=](QWidget *view, int top, int height) {
        place(view, [=] { return QRect(theme::margin, top, ground->width() - 2 * theme::margin, height); });
    };
    const auto addButton = [=](const QString &title, const ButtonLook &look, int top, std::function<void()> chosen) {
        auto *button = new Button(title, look, ground);
        QObject::connect(button, &Button::clicked, sheet, [=] { sheet->leave(chosen); });
        addRow(button, top, 44);
    };

    addRow(new Label(order.program, {.size = 16, .alignment = Qt::AlignCenter, .bold = true}, ground), 14, 26);
    addRow(new Label(order.subject, {.colour = theme::text, .alignment = Qt::AlignCenter}, ground), 50, 24);
    addRow(new Label("￥" + order.amount, {.size = 30, .alignment = Qt::AlignCenter, .bold = true}, ground), 76, 44);
    addButton(text("pay.pay"), filledButton, 140, [=] { pay(order.notify, owner, answered); });
    addButton(text("pay.fail"), outlinedButton, 194, [=] { answered(Outcome::Failed); });
    addButton(text("cancel"), {.text = theme::text, .fill = theme::clear}, 248, [=] { answered(Outcome::Cancelled); });
    QObject::connect(sheet, &Sheet::dismissed, sheet, [=] { answered(Outcome::Cancelled); });
    sheet->open(owner);
}

}

void payWithWeChat(const QVariantMap &request, QObject *owner, std::function<void(int)> answered)
{
    const Order order{text("pay.weChat"), request["subject"].toString(), request["total_fee"].toString(),
                      request["notify_url"].toString()};
    ask(order, owner, [=](Outcome outcome) {
        answered(outcome == Outcome::Paid ? 0 : outcome == Outcome::Failed ? -1 : -2);
    });
}

void payWithAlipay(const QString &order, QObject *owner, std::function<void(const QVariantMap &)> answered)
{
    // The order is a line of name="value", joined with "&".
    QMap<QString, QString> fields;
    for (const QString &field : order.split('&'))
        fields[field.section('=', 0, 0)] = field.section('=', 1).remove('"');
    ask({text("pay.alipay"), fields["subject"], fields["total_fee"], fields["notify_url"]}, owner,
        [=](Outcome outcome) {
            switch (outcome) {
            case Outcome::Paid: return answered({{"resultStatus", "9000"}, {"result", order + "&success=\"true\""}});
            case Outcome::Failed: return answered({{"resultStatus", "4000"}, {"result", order + "&success=\"false\""}});
            case Outcome::Cancelled: return answered({{"resultStatus", "6001"}, {"result", ""}});
            case Outcome::Unknown: return answered({{"resultStatus", "6004"}, {"result", ""}});
            }
        });
}

}
