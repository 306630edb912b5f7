#include "platform/ui/controls/TextField.h"

#include <QClipboard>
#include <QDropEvent>
#include <QGuiApplication>
#include <QInputMethodEvent>
#include <QMimeData>
#include <QPainter>
#include <QPalette>
#include <QRegularExpression>
#include <QValidator>

#include <algorithm>

// Compares the text before and after a change; Qt takes back a change by hand that it finds invalid.
class TextField::Rule : public QValidator
{
public:
    explicit Rule(TextField *ruled) : QValidator(ruled), field(ruled)
    {
        connect(field, &QLineEdit::textChanged, this, [this](const QString &text) { last = text; });
    }

    State validate(QString &text, int &) const override
    {
        return field->settingText || text == last || field->allows(last, text) ? Acceptable : Invalid;
    }

private:
    TextField *field;
    QString last;
};

TextField::TextField(QWidget *parent) : TextField({}, parent) {}

TextField::TextField(const QString &placeholder, QWidget *parent) : QLineEdit(parent)
{
    setPlaceholderText(placeholder);
    setFont(theme::font(theme::body));
    setFrame(false);
    setTextMargins(theme::gap, 0, theme::gap, 0);
    setContextMenuPolicy(Qt::NoContextMenu);
    setValidator(new Rule(this));
    // The ground is painted here, with its border; the line edit only adds the text.
    QPalette colours = palette();
    colours.setColor(QPalette::Base, theme::clear);
    setPalette(colours);
}

void TextField::setText(const QString &text)
{
    settingText = true;
    QLineEdit::setText(text);
    settingText = false;
}

// A line that is copied brings its end along, and often blanks and marks for the direction of writing, which nobody
// would see here.
QString TextField::tidied(const QString &copied) const
{
    static const QRegularExpression marks(
        R"([\x{200B}\x{200E}\x{200F}\x{202A}-\x{202E}\x{2060}\x{2066}-\x{2069}\x{FEFF}])"),
        outerEnds(R"(\A\R+|\R+\z)"), lineEnds(R"(\s*\R\s*)"),
        betweenDigits(R"(\D)", QRegularExpression::UseUnicodePropertiesOption);
    QString line = reads ? reads(copied) : copied;
    if (digitsOnly) // a number is often written in groups
        return line.remove(betweenDigits);
    line.remove(marks);
    if (selectedText() == QLineEdit::text()) // so it will stand alone
        line = line.trimmed();
    return line.remove(outerEnds).replace(lineEnds, " ");
}

// Only what Qt would paste differently; the rest is left to it.
bool TextField::pastesTidied(const QString &copied)
{
    const QString line = tidied(copied);
    if (line == copied || isReadOnly())
        return false;
    if (line.isEmpty())
        return true;
    if (!hasSelectedText()) { // an undo takes back whatever came since the cursor was moved
        const int place = cursorPosition();
        setCursorPosition(0);
        setCursorPosition(place);
    }
    insert(line);
    return true;
}

void TextField::keyPressEvent(QKeyEvent *event)
{
    if (!event->matches(QKeySequence::Paste) || !pastesTidied(QGuiApplication::clipboard()->text()))
        QLineEdit::keyPressEvent(event);
}

// The middle button brings what is marked in some other place.
void TextField::mouseReleaseEvent(QMouseEvent *event)
{
    if (event->button() != Qt::MiddleButton || !pastesTidied(QGuiApplication::clipboard()->text(QClipboard::Selection)))
        QLineEdit::mouseReleaseEvent(event);
}

void TextField::dropEvent(QDropEvent *event)
{
    QMimeData line;
    line.setText(tidied(event->mimeData()->text()));
    QDropEvent drop(event->position(), event->possibleActions(), &line, event->buttons(), event->modifiers());
    QLineEdit::dropEvent(&drop);
    event->setAccepted(drop.isAccepted());
}

void TextField::setSecure(bool secure)
{
    setEchoMode(secure ? Password : Normal);
    QFont dots = theme::font(font().pixelSize());
    if (secure) // our own font sets dots as far apart as ideographs
        dots.setFamilies(QStringList{"DejaVu Sans"} + dots.families());
    setFont(dots);
}

void TextField::setDigitsOnly(bool digits)
{
    digitsOnly = digits;
    setInputMethodHints(digits ? Qt::ImhDigitsOnly : Qt::ImhNone);
}

void TextField::setBorder(const QColor &colour, int corner)
{
    border = colour;
    radius = corner;
    update();
}

bool TextField::allows(const QString &before, const QString &after) const
{
    const auto [old, now] = std::mismatch(before.begin(), before.end(), after.begin(), after.end());
    const auto start = old - before.begin();
    qsizetype tail = 0;
    while (tail < std::min(before.size(), after.size()) - start
           && before[before.size() - 1 - tail] == after[after.size() - 1 - tail])
        ++tail;
    const QString typed = after.mid(start, after.size() - tail - start);
    if (digitsOnly && !std::all_of(typed.begin(), typed.end(), [](QChar c) { return c.isDigit(); }))
        return false;
    return !accepts || accepts(int(start), int(before.size() - tail - start), typed);
}

void TextField::inputMethodEvent(QInputMethodEvent *event)
{
    isComposing = !event->preeditString().isEmpty();
    QLineEdit::inputMethodEvent(event);
}

void TextField::paintEvent(QPaintEvent *event)
{
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setBrush(isEnabled() ? theme::white : theme::background);
        painter.setPen(border.alpha() == 0 ? QPen(Qt::NoPen) : QPen(hasFocus() ? theme::accent : border));
        painter.drawRoundedRect(QRectF(rect()).adjusted(0.5, 0.5, -0.5, -0.5), radius, radius);
        // Qt leaves out a placeholder in the middle while the cursor stands there.
        if (hasFocus() && QLineEdit::text().isEmpty() && !isComposing && alignment().testFlag(Qt::AlignHCenter)) {
            painter.setPen(palette().placeholderText().color());
            painter.drawText(rect(), Qt::AlignCenter, placeholderText());
        }
    }
    QLineEdit::paintEvent(event);
}
