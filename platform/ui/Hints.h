#pragma once

#include <QString>

class QObject;

/// Short messages on the window. A new one replaces the one on screen; all but progress leave by themselves.
namespace hints {

void showError(const QString &text);
void showSuccess(const QString &text);

/// Blocks touches until the next hint or hide(), or until the one who waits is gone.
void showProgress(const QString &text, QObject *waiter = nullptr);

/// A text alone, below the window's middle; the offset moves it further down.
void showText(const QString &text, int offset = 0);
void hide();

/// The hint on screen, empty when there is none.
QString current();

}
