#pragma once

#include <QColor>
#include <QFont>

class QPainter;
class QWidget;

/// The one look of every screen: colours, type sizes and spacing.
namespace theme {

inline constexpr QColor accent{0xf5, 0xa0, 0x00};
inline constexpr QColor title{0x33, 0x33, 0x33};
inline constexpr QColor text{0x66, 0x66, 0x66};
inline constexpr QColor faint{0x99, 0x99, 0x99};
inline constexpr QColor line{0xe8, 0xe8, 0xe8};
inline constexpr QColor background{0xf5, 0xf5, 0xf5};
inline constexpr QColor white{0xff, 0xff, 0xff};
inline constexpr QColor clear{0, 0, 0, 0};
inline constexpr QColor lighterGrayCustom{0xf2, 0xf2, 0xf2}, cinzaSuperClaro = lighterGrayCustom;
inline constexpr QColor lightGrayCustom{0xe6, 0xe6, 0xe6}, cinzaClaro = lightGrayCustom;
inline constexpr QColor danger{0xe6, 0x43, 0x40};

// Type sizes and distances in points.
inline constexpr int heading = 18;
inline constexpr int body = 15;
inline constexpr int detail = 13;
inline constexpr int small = 11;
inline constexpr int margin = 15;
inline constexpr int gap = 10;
inline constexpr int radius = 5;

QFont font(int size, bool bold = false);

/// Fills a view, under whatever it paints itself.
void setGround(QWidget &view, const QColor &colour);

/// What a colour becomes while a finger is on it.
QColor pressed(const QColor &colour);

/// Shows where the Tab key has led: a line that is seen on light and on dark grounds. Nothing while the view has no
/// focus.
void paintFocus(QPainter &painter, const QWidget &view, double radius);

/// A line between things, equally thick wherever it stands: at a scale of 150 % every other point is wider.
void paintLine(QPainter &painter, const QRect &place, const QColor &colour = line);

/// Gives the application its font, palette and style. The first Window does it.
void apply();

/// Whether screens slide and hints fade. Tests that only look at the result switch it off.
void setAnimated(bool animated);
bool isAnimated();

}

/// A colour from six hexadecimal digits, with or without "#" or "0x"; transparent when the text is anything else.
QColor colorWithHexString(const QString &text, double alpha = 1);

/// A colour from the lower three bytes of a number: 0xf5a000.
QColor colorWithRGBHex(quint32 value, double alpha = 1);
