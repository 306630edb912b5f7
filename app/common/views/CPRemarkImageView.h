#pragma once

#include <QWidget>

class Label;
class PictureView;

/// One person in a grid or a strip: the head, with the name across its lower part.
class CPRemarkImageView : public QWidget
{
    Q_OBJECT

public:
    explicit CPRemarkImageView(QWidget *parent);

    void setRemark(const QString &name);
    QString remark() const;
    /// The picture by its name; with an address, only until the one from there has come.
    void setImage(const QString &name, const QString &address = {});

    /// Its place in its owner's list.
    int index = 0;

protected:
    void resizeEvent(QResizeEvent *event) override;

    PictureView *const head;

private:
    QWidget *const strip;
    Label *const remarkLabel;
};
