#pragma once

#include <QString>

class QFile;
class QNetworkReply;
class QNetworkRequest;

/// How a download goes on after a break: the part that has come stays, and the next request asks for the rest.
namespace resuming {

/// Keeps a part to one download at a time. A home has one client, so none that was killed stands in the way.
class Claim
{
public:
    explicit Claim(const QString &part);
    ~Claim() { release(); }
    Q_DISABLE_COPY(Claim)

    bool isGranted() const { return !part.isEmpty(); }
    void release();

private:
    QString part;
};

/// Asks for what the part lacks, of a file that has not changed since.
void askForRest(QNetworkRequest &request, const QFile &part);

/// Adds what has come, in an answer of that file. False when the disk does not take it.
[[nodiscard]] bool append(QFile &part, const QByteArray &bytes, const QNetworkReply &reply);

/// Which bytes of the file an answer holds.
struct Range {
    qint64 start = -1; ///< -1: none
    qint64 total = -1; ///< of the whole file; -1 while nobody has said it
};
Range rangeOf(const QNetworkReply &reply);

/// Whether an answer of which nothing fitted means that the part is of another file, and has to begin anew.
bool isOfAnother(const QNetworkReply &reply);

}
