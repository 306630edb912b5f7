#pragma once

#include <QString>

class QWidget;

/// Saves what the widget shows as build/pictures/<name>.png, for people to look at.
void savePicture(QWidget &widget, const QString &name);
