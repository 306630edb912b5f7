#pragma once

#include <QWidget>

#include <functional>

class Button;
class ContactView;

/// People as heads, five to a line. It is the header of a list, as high as all of them need; only the heads in view
/// exist, so a large group opens as fast as a small one.
class HeadGrid : public QWidget
{
    Q_OBJECT

public:
    explicit HeadGrid(QWidget *parent);

    void setPeople(const QStringList &usernames);
    /// A button in the place after the last head; without an action there is none.
    void setAdding(std::function<void()> add);
    /// Whether the heads, but for the student's own, have their delete buttons.
    void setEditing(bool editing);
    bool isEdited() const { return isEditing; }

    /// Empty where there is no head.
    QString personAt(QPoint at) const;

    std::function<void(const QString &username)> deleteContact;

protected:
    void moveEvent(QMoveEvent *) override { arrange(false); }
    void resizeEvent(QResizeEvent *) override { arrange(true); }

private:
    int side() const;
    QRect frameOf(int index) const;
    void arrange(bool anew);
    void fill(ContactView &head, int index);

    QStringList people;
    QList<ContactView *> heads;
    Button *const addButton;
    std::function<void()> add;
    bool isEditing = false;
};
