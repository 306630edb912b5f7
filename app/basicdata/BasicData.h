#pragma once

#include <QString>

/// The reference tables: subjects, question types, areas, kinds of papers, textbook editions, and for each subject its
/// chapters and its knowledge points. Each is a property list in Documents/BasicData, whose "results" the screens read.
/// The settings hold the version of each, under the name that the service gives it.
namespace basicdata {

/// Copies the tables that come with the client. False when one could not be written: try again at the next start.
[[nodiscard]] bool loadBase();

/// Asks the service which tables have changed, and fetches those.
void checkVersion();

QString pathOf(const QString &table);

}
