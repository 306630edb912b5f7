#pragma once

#include <QString>

/// Short messages on the window. A new one replaces the one on screen; all but progress leave by themselves.
namespace hints {

void showError(const QString &text);
void showSuccess(const QString &text);
void showProgress(const QString &text);
void showText(const QString &text);
void hide();

/// The hint on screen, empty when there is none.
QString current();

}
