#pragma once

#include <QString>

/// The wording behind a key, from the tables in resources/texts/. A key without wording is shown as it stands.
QString text(const QString &key);
