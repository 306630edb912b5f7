/*
 * Shows a picture with a name on a half-transparent strip. The three widgets are nested, picture,
 * strip and label, so moving the picture moves the others along. Their places are worked out on
 * each resize from the view's size alone.
 */
#include "app/common/views/CPRemarkImageView.h"

#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"

#include <QPainter>

namespace {

// Its lower corners are the head's.
class Strip : public QWidget
{
public:
    using QWidget::QWidget;

protected:
    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setPen(Qt::NoPen);
        painter.setBrush(QColor::fromRgbF(0.3f, 0.3f, 0.3f, 0.5f));
        // The rectangle begins one radius above the widget, where it is cut off, so the upper edge
        // stays straight and only the lower corners are round.
        painter.drawRoundedRect(rect().adjusted(0, -theme::radius, 0, 0), theme::radius, theme::radius);
    }
};

}

CPRemarkImageView::CPRemarkImageView(QWidget *parent)
    : QWidget(parent), head(new PictureView(this)), strip(new Strip(head)),
      remarkLabel(new Label({}, {.size = 10, .colour = theme::white, .alignment = Qt::AlignCenter}, strip))
{
    head->setFit(PictureView::Fit::Filling);
    head->setRadius(theme::radius);
}

void CPRemarkImageView::setRemark(const QString &name) { remarkLabel->setText(name); }

QString CPRemarkImageView::remark() const { return remarkLabel->text(); }

void CPRemarkImageView::setImage(const QString &name, const QString &address) { pictures::load(*head, address, name); }

void CPRemarkImageView::resizeEvent(QResizeEvent *)
{
    // The margin is whole above, half at each side and absent below. In a view of 60 by 60 it is
    // 10: the head is 50 by 50 at (5, 10), and the strip takes its lowest 17.
    const int edge = height() / 6;
    head->setGeometry(edge / 2, edge, width() - edge, height() - edge);
    const int stripHeight = qRound(head->height() / 3.0);
    strip->setGeometry(0, head->height() - stripHeight, head->width(), stripHeight);
    remarkLabel->setGeometry(strip->rect());
}
