#pragma once

#include <QWidget>

/// The emoji keyboard: a grid of all emoji, with a send and a delete button at its end.
class DXFaceView : public QWidget
{
    Q_OBJECT

public:
    explicit DXFaceView(QWidget *parent);

signals:
    void selectedFacialView(const QString &emoji);
    void deleteSelected();
    void sendFace();

private:
    QRect cell(int index) const;
};
