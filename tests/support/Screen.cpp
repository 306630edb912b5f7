#include "tests/support/Screen.h"

#include <QDir>
#include <QPixmap>
#include <QWidget>

void savePicture(QWidget &widget, const QString &name)
{
    const QDir folder(qEnvironmentVariable("TOVANI_PICTURES", "build/pictures"));
    folder.mkpath(".");
    widget.grab().save(folder.filePath(name + ".png"));
}
