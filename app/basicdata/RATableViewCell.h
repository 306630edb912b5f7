#pragma once

#include <QWidget>

#include <functional>

class Button;
class Label;
class Panel;
class PictureView;

/// A node of a chapter or knowledge-point tree as a row: indented by its level, with a button that starts practice.
class RATableViewCell : public QWidget
{
    Q_OBJECT

public:
    static constexpr int rowHeight = 64;

    struct Node {
        QString title = {};
        QString detailText = {};
        qsizetype childrenCount = 0;
        int level = 0;
        bool isRoot = false; // the whole tree is shown, not only two levels of it
        bool isFolded = true;
    };

    explicit RATableViewCell(QWidget *parent);

    void setupWithTitle(const Node &node);
    /// Marks the row; a transparent colour leaves it plain.
    void setColour(const QColor &colour);

    std::function<void()> additionButtonTapAction;

protected:
    void resizeEvent(QResizeEvent *) override { arrange(); }

private:
    void arrange();

    Panel *mark;
    PictureView *icon;
    Panel *imageBk;
    Label *customTitleLabel;
    Label *detailedLabel;
    Button *additionButton;
    int level = 0;
};
