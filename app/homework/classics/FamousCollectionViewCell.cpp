#include "app/homework/classics/FamousCollectionViewCell.h"

#include "app/homework/classics/Book.h"
#include "platform/base/Texts.h"
#include "platform/ui/controls/Button.h"
#include "platform/ui/controls/Label.h"
#include "platform/ui/pictures/PictureView.h"
#include "platform/ui/pictures/Pictures.h"
#include "platform/ui/screens/Layout.h"

namespace {

constexpr int backgrounds = 4;
constexpr int textLeft = 80;
constexpr QSize buttonSize(56, 26);
constexpr TextStyle factStyle{.size = 12, .colour = theme::text};

}

FamousCollectionViewCell::FamousCollectionViewCell(QWidget *parent)
    : QWidget(parent), background(new PictureView(this)), icon(new PictureView(background))
{
    background->setFit(PictureView::Fit::Stretched);
    background->setRadius(theme::radius);
    place(background, [this] { return rect().adjusted(theme::gap, theme::gap, -theme::gap, 0); });
    icon->setFit(PictureView::Fit::Filling);
    icon->setRadius(2);
    icon->setGeometry(10, 10, 60, 80);

    const auto line = [this](const TextStyle &style, int top, int height, int right) {
        auto *label = new Label({}, style, background);
        place(label, [=, this] { return QRect(textLeft, top, background->width() - textLeft - right, height); });
        return label;
    };
    const int besideButton = buttonSize.width() + theme::margin;
    name = line({.bold = true}, 9, 24, theme::gap);
    author = line(factStyle, 36, 18, besideButton);
    size = line(factStyle, 54, 18, besideButton);
    time = line(factStyle, 72, 18, theme::gap);

    const auto corner = [this] {
        return QRect({background->width() - theme::gap - buttonSize.width(), 39}, buttonSize);
    };
    lblProgress =
        new Label({}, {.size = theme::detail, .colour = theme::text, .alignment = Qt::AlignCenter}, background);
    place(lblProgress, corner);
    downLoadButton =
        new Button(text("classics.download"), {.size = theme::detail, .radius = buttonSize.height() / 2}, background);
    place(downLoadButton, corner);
    connect(downLoadButton, &Button::clicked, this, [this] { downLoadButtonTapAction(); });
}

void FamousCollectionViewCell::setupCell(const Book &book, int row, std::optional<int> percent)
{
    background->setPicture(QString("liebiao%1").arg(row % backgrounds + 1));
    pictures::load(*icon, book.img_url, "book_cover");
    name->setText(book.source_name);
    author->setText("作者：" + book.author);
    size->setText("文件大小：" + book.file_size);
    time->setText("上传时间：" + book.create_time);

    const bool isBegun = percent || book.checkDownloaded();
    lblProgress->setText(percent ? QString("%1%").arg(*percent) : "已下载");
    lblProgress->setVisible(isBegun);
    downLoadButton->setVisible(!isBegun);
}
