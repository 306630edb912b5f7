#pragma once

#include <QByteArray>
#include <QString>

namespace service {

/// A Word document of a heading and plain paragraphs, as the papers that a student downloads are.
QByteArray wordDocument(const QString &heading, const QStringList &paragraphs);

}
