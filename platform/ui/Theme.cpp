/*
 * Sets the application's font, style and palette in apply() and gives views the helpers that paint
 * with them. font() starts from the application's font, so it carries the families only once
 * apply() has run. The painting helpers work on the painter they are handed, and paintFocus()
 * leaves its own pen, brush and opacity set there.
 */
#include "platform/ui/Theme.h"

#include "platform/base/Background.h"

#include <QApplication>
#include <QFontDatabase>
#include <QLibraryInfo>
#include <QPainter>
#include <QPalette>
#include <QProxyStyle>
#include <QRegularExpression>
#include <QTranslator>

namespace theme {
namespace {

bool animated = true;

// Hides a password behind small dots.
class Style : public QProxyStyle
{
public:
    Style() : QProxyStyle("Fusion") {}

    int styleHint(StyleHint hint, const QStyleOption *option, const QWidget *view,
                  QStyleHintReturn *more) const override
    {
        return hint == SH_LineEdit_PasswordCharacter ? u'•' : QProxyStyle::styleHint(hint, option, view, more);
    }
};

// Qt's own dialogs, such as the one for files on a desktop that has none, speak as the screens do.
void translateQt()
{
    // A translator that hangs on the application marks that this has run. It stays there even if
    // loading failed, so a second apply() neither installs nor warns again.
    if (qApp->findChild<QTranslator *>())
        return;
    auto *chinese = new QTranslator(qApp);
    if (chinese->load("qtbase_zh_CN", QLibraryInfo::path(QLibraryInfo::TranslationsPath)))
        QApplication::installTranslator(chinese);
    else
        qWarning("Qt's Chinese texts are not installed");
}

}

QFont font(int size, bool bold)
{
    QFont font = QApplication::font();
    font.setPixelSize(size);
    font.setBold(bold);
    return font;
}

void setGround(QWidget &view, const QColor &colour)
{
    QPalette colours = view.palette();
    colours.setColor(QPalette::Window, colour);
    view.setPalette(colours);
    view.setAutoFillBackground(true);
}

// Black at alpha 20 of 255 tints a transparent ground, which has nothing to darken. Other colours
// have their brightness divided by 1.12: white goes from 255 to about 228.
QColor pressed(const QColor &colour) { return colour.alpha() == 0 ? QColor(0, 0, 0, 20) : colour.darker(112); }

void paintFocus(QPainter &painter, const QWidget &view, double radius)
{
    if (!view.hasFocus())
        return;
    painter.setOpacity(1);
    painter.setBrush(Qt::NoBrush);
    // The insets of 0.5 and 1.5 put two lines, each one wide, side by side within the edge, the
    // dark one outside.
    for (const auto &[colour, inset] : {std::pair(title, 0.5), std::pair(white, 1.5)}) {
        painter.setPen(colour);
        painter.drawRoundedRect(QRectF(view.rect()).adjusted(inset, inset, -inset, -inset), radius, radius);
    }
}

void paintLine(QPainter &painter, const QRect &place, const QColor &colour)
{
    const QTransform toScreen = painter.deviceTransform();
    const QRectF exact = toScreen.mapRect(QRectF(place));
    QRect pixels(exact.topLeft().toPoint(), exact.size().toSize());
    // The thin side is cut down, never rounded up, but stays at least one pixel: at 150 % a line
    // of 1 point is 1.5 pixels and always becomes 1.
    if (place.width() < place.height())
        pixels.setWidth(std::max(1, int(exact.width())));
    else
        pixels.setHeight(std::max(1, int(exact.height())));
    // Mapped back, because the painter applies its own transform again.
    painter.fillRect(toScreen.inverted().mapRect(QRectF(pixels)), colour);
}

void apply()
{
    QFont font;
    font.setFamilies({"Noto Sans CJK SC", "Noto Color Emoji"});
    font.setPixelSize(body);
    QApplication::setFont(font);
    // Reading what fonts there are takes about as long as making the first screen, so both are done at once.
    workerPool()->start([] { QFontDatabase::families(); });
    QApplication::setStyle(new Style);
    translateQt();

    // The order is window text, button, light, dark, mid, text, bright text, base, window.
    QPalette palette(title, white, white, line, faint, title, white, white, white);
    palette.setColor(QPalette::Highlight, accent);
    palette.setColor(QPalette::HighlightedText, white);
    palette.setColor(QPalette::PlaceholderText, faint);
    QApplication::setPalette(palette);
}

void setAnimated(bool on) { animated = on; }
bool isAnimated() { return animated; }

}

QColor colorWithHexString(const QString &text, double alpha)
{
    static const QRegularExpression form("^(0x)?#?([0-9a-f]{6})$", QRegularExpression::CaseInsensitiveOption);
    const auto match = form.match(text.trimmed());
    return match.hasMatch() ? colorWithRGBHex(match.captured(2).toUInt(nullptr, 16), alpha) : theme::clear;
}

QColor colorWithRGBHex(quint32 value, double alpha)
{
    // fromRgb() ignores the top byte, so the opacity comes from alpha alone, from 0 to 1.
    QColor colour = QColor::fromRgb(value);
    colour.setAlphaF(float(alpha));
    return colour;
}
