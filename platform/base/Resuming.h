#pragma once

#include <QtGlobal>

class QFile;
class QNetworkReply;
class QNetworkRequest;

/// How a download goes on after a break: the part that has come stays, and the next request asks for the rest.
namespace resuming {

/// Asks for what the part lacks, of a file that is no newer than it.
void askForRest(QNetworkRequest &request, const QFile &part);

/// Which bytes of the file an answer holds.
struct Range {
    qint64 start = -1; ///< -1: none
    qint64 total = -1; ///< of the whole file; -1 while nobody has said it
};
Range rangeOf(const QNetworkReply &reply);

/// Whether an answer of which nothing fitted means that the part is of another file, and has to begin anew.
bool isOfAnother(const QNetworkReply &reply);

}
