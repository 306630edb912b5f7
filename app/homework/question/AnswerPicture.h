#pragma once

#include <QPixmap>

#include <functional>

/// The picture of an answer: a file in the client's temporary folder, or an address on the web.
namespace answerpicture {

/// Only while the asker lives. Until the picture has come, the window takes no touches: another tap would ask again.
/// When there is no such picture, the student is told and nothing is handed over.
void fetch(const QString &place, QObject *asker, std::function<void(const QPixmap &)> done);

/// Shows it over the whole window.
void show(const QString &place, QWidget *page);

}
