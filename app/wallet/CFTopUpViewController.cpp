#include "app/wallet/CFTopUpViewController.h"

#include "app/common/RegularHelp.h"
#include "app/wallet/CFBalanceOfPrepaidViewController.h"
#include "platform/ui/Touch.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/TextField.h"
#include "platform/ui/screens/Hints.h"
#include "platform/ui/screens/Layout.h"
#include "platform/ui/screens/NavigationController.h"
#include "platform/ui/screens/Steps.h"

#include <QRegularExpression>

namespace {

constexpr qint64 leastFen = 5'00, mostFen = 99999'00;
constexpr int buttonHeight = 60;
constexpr ButtonLook plainAmount{.text = theme::text, .fill = theme::white, .border = theme::line, .size = 20};
constexpr ButtonLook chosenAmount{
    .text = theme::accent, .fill = {0xff, 0xf6, 0xe5}, .border = theme::accent, .size = 20};

// Nothing unless the whole text is an amount, without a leading zero and with at most two decimals.
std::optional<qint64> fenOf(const QString &yuan)
{
    static const QRegularExpression amount(R"(\A([1-9][0-9]{0,8})(?:\.([0-9]{0,2}))?\z)");
    const QRegularExpressionMatch match = amount.match(yuan);
    if (!match.hasMatch())
        return {};
    return (match.captured(1) + match.captured(2).leftJustified(2, '0')).toLongLong();
}

}

CFTopUpViewController::CFTopUpViewController(bool fromOTO) : FormViewController("充值")
{
    if (fromOTO)
        setLeftItem({.picture = "nav_back", .tapped = [this] { goBackPastOpener(*this); }});
}

void CFTopUpViewController::viewDidLoad()
{
    addNote("请选择充值金额");
    addRow(makeAmountButtons(), buttonHeight);
    putNumMoneyField = addField("其他金额（5～99999元）");
    putNumMoneyField->reads = RegularHelp::amountOf;
    putNumMoneyField->accepts = [this](int, int, const QString &typed) {
        // The field holds the text that is asked about already.
        return typed.isEmpty() || fenOf(putNumMoneyField->text());
    };
    connect(putNumMoneyField, &TextField::textEdited, this, [this] { choose({}); });
    nextBtn = addButton("下一步", [this] { nextAction(); });
    choose("5");
    setFocus(); // a fixed amount is chosen: nothing to type
}

QWidget *CFTopUpViewController::makeAmountButtons()
{
    auto *row = new QWidget(this);
    for (const QString amount : {"5", "10", "20"}) {
        auto *button = new Button(amount + "元", plainAmount, row);
        onTap(button, [=, this] {
            putNumMoneyField->clear();
            putNumMoneyField->clearFocus();
            choose(amount);
        });
        place(button, [row, column = int(amountButtons.size())] {
            const int step = (row->width() + theme::gap) / 3;
            return QRect(column * step, 0, step - theme::gap, row->height());
        });
        amountButtons[amount] = button;
    }
    return row;
}

void CFTopUpViewController::choose(const QString &amount)
{
    rechargeMoney = amount;
    for (const auto &[own, button] : amountButtons.asKeyValueRange())
        button->setLook(own == amount ? chosenAmount : plainAmount);
    nextBtn->setEnabled(!amount.isEmpty() || fenOf(putNumMoneyField->text()).value_or(mostFen + 1) <= mostFen);
}

void CFTopUpViewController::nextAction()
{
    if (putNumMoneyField->text().endsWith('.'))
        putNumMoneyField->setText(putNumMoneyField->text() + '0');
    const QString amount = rechargeMoney.isEmpty() ? putNumMoneyField->text() : rechargeMoney;
    if (fenOf(amount) < leastFen)
        return hints::showError("充值金额不能小于5元");
    navigation()->push(new CFBalanceOfPrepaidViewController(amount));
}
