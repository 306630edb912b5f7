#pragma once

#include "platform/ui/controls/Label.h"

class PictureView;

/// The usual row: a picture, a title, a detail at the end and an arrow. Each is there once it is set.
class ListCell : public QWidget
{
    Q_OBJECT

public:
    explicit ListCell(QWidget *parent);

    void setPicture(const QString &name);
    void setTitle(const QString &title);
    void setDetail(const QString &detail);
    void setArrow(bool shown);

    /// The parts, for another style or a picture from the web.
    PictureView *picture() const { return image; }
    Label *title() const { return titleLabel; }
    Label *detail() const { return detailLabel; }

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void arrange();

    PictureView *image;
    Label *titleLabel;
    Label *detailLabel;
    PictureView *arrow;
};
