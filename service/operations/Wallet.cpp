/*
 * Handles the student's balance, payment password, purchases and points. A lesson paid from the
 * balance is entered at once; a top-up or another way of payment first becomes an order in the
 * shared record. The payment client then reports to the order's address, and pay() finds the order
 * by its id, the student by the uid in it, and books the money or the lesson. An order with an
 * empty product is a top-up.
 */
#include "service/world/Operation.h"

#include <QDateTime>
#include <QRegularExpression>
#include <QUuid>

namespace service {
namespace {

// The values are the numbers clients send as "type". The fixed int type lets any number sent be
// cast to Channel, and order() turns away those it does not know.
enum Channel : int { Balance = 1, WeChat = 2, Alipay = 3, UnionPay = 4 };

// Amounts are in hundredths: 5'00 is 500, or 5 yuan.
constexpr Money LeastTopUp{5'00}, MostTopUp{99999'00};
constexpr char BoughtAlready[] = "您已购买过该课程，无需再次支付";

// Shared by the first setting and the reset; the callers decide beforehand whether the student may
// set a password.
Result setPayPassword(Person &student, const QString &password, const QString &again)
{
    static const QRegularExpression rule("^[0-9]{6}$");
    if (!rule.match(password).hasMatch() || password != again)
        return {Refused, "支付密码应为两次相同的6位数字"};
    student.setSecret("pay_pass", password);
    return {};
}

// The same password again, because the answer was lost, hears yes again.
Result setFirstPayPassword(Call &call)
{
    // Goes on if no password is set yet or the one sent equals it; a different one has to go
    // through the reset.
    if (!call.student->text("pay_pass").isEmpty() && !call.student->hasSecret("pay_pass", call["pay_pass"]))
        return {Refused, "您已经设置过支付密码"};
    return setPayPassword(*call.student, call["pay_pass"], call["pay_pass2"]);
}

Result resetPayPassword(Call &call)
{
    // The address must be the student's own mobile or email before the code is looked at;
    // otherwise a code valid for a different address would open this account.
    const bool isOwn = QStringList{call.student->text("mobile"), call.student->text("email")}.contains(call["mobile"]);
    if (!isOwn || !call.world.mailbox.accept(call["mobile"], call["verify"], call["verify_token"]))
        return {Refused, "验证码错误或已失效"};
    return setPayPassword(*call.student, call["pay_pass"], call["pay_pass2"]);
}

Result checkPayPassword(Call &call)
{
    return call.student->hasSecret("pay_pass", call["pay_pass"]) ? Result()
                                                                 : Result(WrongPayPassword, "支付密码错误，请重新输入");
}

// An order waits in the shared record until a payment client reports it as paid at its "notify_url".
Result order(Call &call, Channel channel, Money price, const QString &subject, const QString &product)
{
    // Balance is refused as well, so a top-up of type 1 ends here; buy() deals with that type
    // before it calls this.
    if (channel != WeChat && channel != Alipay && channel != UnionPay)
        return {Refused, "不支持该支付方式"};
    const QString id = QUuid::createUuid().toString(QUuid::Id128), notify = "{service}/pay/" + id;
    // The uid is stored with the order because the report of the payment is open to anybody and
    // carries no student.
    call.world.store.shared.setEntry(
        "orders", id,
        {{"uid", call.student->uid()}, {"price", price.text()}, {"subject", subject}, {"product", product}});
    // Alipay gets its order as one line of text, the others as an object. All four values are
    // filled in by one arg() call, so a "%1" within a subject is not replaced in turn.
    if (channel == Alipay)
        return QString(R"(out_trade_no="%1"&subject="%2"&total_fee="%3"&notify_url="%4")")
            .arg(id, subject, price.text(), notify);
    return QJsonObject{{"partnerid", "tovani"},
                       {"prepayid", id},
                       {"noncestr", id.left(16)},
                       {"packages", "Sign=WXPay"},
                       {"timestamp", QDateTime::currentSecsSinceEpoch()},
                       {"sign", id},
                       {"notify_url", notify},
                       {"subject", subject},
                       {"total_fee", price.text()}};
}

Result topUp(Call &call)
{
    // Text that is no amount gives no value and is refused together with amounts out of range:
    // "4.99" is 499 and falls below 500.
    const std::optional<Money> price = Money::parse(call["price"]);
    if (!price || *price < LeastTopUp || *price > MostTopUp)
        return {Refused, "充值金额应在5元到99999元之间，最多两位小数"};
    return order(call, Channel(call.number("type")), *price, "余额充值", "");
}

Result buy(Call &call)
{
    const QString product = call["product_id"];
    const QJsonObject lesson = call.world.store.item("lessons", product);
    if (lesson.isEmpty())
        return {Refused, "该课程不存在"};
    if (call.student->table("lessons").contains(product))
        return {Refused, BoughtAlready};
    const Money price = Money::of(lesson["price"]);
    // Any type other than Balance goes to order(), which also refuses unknown ones. Nothing is
    // entered for the student yet; that happens in pay().
    if (call.number("type") != Balance)
        return order(call, Channel(call.number("type")), price, lesson["title"].toString(), product);
    if (call.student->balance() < price)
        return {BalanceTooLow, "余额不足"};
    call.student->addMoney(-price, "购买微课");
    call.student->setEntry("lessons", product, {{"price", price.text()}});
    return {};
}

// The payment client's report. One that comes again, because its answer was lost, hears the same and changes nothing.
Result pay(Call &call)
{
    // The order id is the last part of the path, as order() wrote it into "notify_url".
    const QString id = call.request.path.section('/', -1);
    const QJsonObject order = call.world.store.shared.entry("orders", id);
    Person *student = call.world.store.person(order["uid"].toString());
    if (!student)
        return {Refused, "该订单不存在"};
    // Must stand before the check of the lessons: after a paid lesson order the lesson is in the
    // table, and a repeated report would be refused instead of hearing yes.
    if (student->table("paidOrders").contains(id))
        return {};
    const QString product = order["product"].toString();
    // Reached when the lesson was bought in another way while this order was waiting. The order is
    // then not noted as paid.
    if (student->table("lessons").contains(product))
        return {Refused, BoughtAlready};
    // In the student's own record, so that the note and what was paid for reach the disk together.
    student->setEntry("paidOrders", id, {{"price", order["price"]}});
    // Without a product the price is added to the balance; with one, the lesson is entered and the
    // balance stays as it is.
    if (product.isEmpty())
        student->addMoney(Money::of(order["price"]), "余额充值");
    else
        student->setEntry("lessons", product, {{"price", order["price"]}});
    return {};
}

// The total is the student's current points, not a sum over the page of changes sent with it.
Result listPoints(Call &call)
{
    return QJsonObject{{"total_integral", call.student->text("points")},
                       {"results", call.page(newestFirst(call.student->table("pointChanges")))}};
}

Result listPayments(Call &call)
{
    return QJsonObject{{"results", call.page(newestFirst(call.student->table("payments")))}};
}

Result showBalance(Call &call) { return QJsonObject{{"balance", call.student->balance().text()}}; }

}

const Operations walletOperations{
    {"/wallet/mywallet/index", showBalance},
    {"/wallet/mywallet/get_payment", listPayments},
    {"/wallet/mywallet/no1_pay_pass", setFirstPayPassword},
    {"/wallet/mywallet/pay_pass_istrue", checkPayPassword},
    {"/wallet/mywallet/forget_pay_pass", resetPayPassword},
    {"/user/orders/recharge", topUp},
    {"/user/orders/add", buy},
    {"/pay/", pay, Operation::Anybody},
    {"/user/myintegral/myintegral_show", listPoints},
};

}
