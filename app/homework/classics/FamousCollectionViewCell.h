#pragma once

#include <QWidget>

#include <functional>
#include <optional>

class Button;
class Label;
class PictureView;
struct Book;

/// The card of one classic book: its cover, what it is, and how far its download has come.
class FamousCollectionViewCell : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 110;

    explicit FamousCollectionViewCell(QWidget *parent);

    /// The row chooses the card's colour. Only a running download has a percentage.
    void setupCell(const Book &book, int row, std::optional<int> percent);

    std::function<void()> downLoadButtonTapAction;

private:
    PictureView *background;
    PictureView *icon;
    Label *name;
    Label *author;
    Label *size;
    Label *time;
    Label *lblProgress;
    Button *downLoadButton;
};
