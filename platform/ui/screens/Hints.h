#pragma once

#include <QString>

class QObject;

/// Short messages on the window. A new one replaces the one on screen, and leaves by itself.
namespace hints {

void showError(const QString &text);
void showSuccess(const QString &text);

/// A text alone, below the window's middle; the offset moves it further down.
void showText(const QString &text, int offset = 0);
void hide();

/// Blocks touches and keys until its owner ends it, is deleted, or its screen is removed. A message is seen in its
/// place for a while, but neither that nor hide() ends it. An owner has one at a time.
void showProgress(const QString &text, QObject *owner);
void endProgress(const QObject *owner);

/// The hint on screen, empty when there is none.
QString current();

}
