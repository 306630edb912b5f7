#pragma once

#include <QString>

/// The application's own folders, each made when first asked for and readable by its owner alone.
/// They are never the user's own Documents or cache folder.
namespace folders {

QString documents();
QString library();
QString caches();
QString temporary();

/// Puts all four folders below another root, as tests and TOVANI_HOME do.
void setRoot(const QString &root);

/// A name from outside is safe in a path only when it is one plain component.
[[nodiscard]] bool isPlainName(const QString &name);

/// Null when the file cannot be read.
[[nodiscard]] QByteArray readFile(const QString &path);

/// Replaces the file at once or not at all, for its owner alone to read, and logs why not.
[[nodiscard]] bool writeFile(const QString &path, const QByteArray &bytes);

/// Moves a damaged file out of the way, beside its old place, so that nothing in it is lost.
void setAside(const QString &path);

}
