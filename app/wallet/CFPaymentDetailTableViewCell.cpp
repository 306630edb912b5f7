#include "app/wallet/CFPaymentDetailTableViewCell.h"

#include "app/common/DateTexts.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr QColor lossColour(0x00, 0xcc, 0x32);

}

CFPaymentDetailTableViewCell::CFPaymentDetailTableViewCell(QWidget *parent)
    : QWidget(parent), typeLabel(new Label({}, {}, this)),
      timeLabel(new Label({}, {.size = 12, .colour = theme::faint}, this)),
      moneyLable(new Label({}, {.size = 19, .alignment = Qt::AlignRight | Qt::AlignVCenter}, this))
{
    place(typeLabel, [this] { return QRect(theme::margin, 10, width() / 2, 22); });
    place(timeLabel, [this] { return QRect(theme::margin, 34, width() / 2, 18); });
    place(moneyLable, [this] { return rect().adjusted(theme::margin + width() / 2, 0, -theme::margin, 0); });
}

void CFPaymentDetailTableViewCell::fill(const QString &type, const QString &time, const QString &amount, bool isGain)
{
    typeLabel->setText(type);
    timeLabel->setText(time.isEmpty() ? QString() : dates::timeStamp(time));
    moneyLable->setRuns({{isGain ? '+' + amount : amount, isGain ? theme::accent : lossColour}});
}
