/*
 * Writes received H.264 into a movie file while a recording runs. Starting only reserves the file;
 * the movie is opened once one parameter set of each kind has come, and slices are written from
 * then on. Stopping closes the movie and keeps the file if it holds pictures. The mutex guards the
 * current recording, whose own methods are called with it held.
 */
#include "messaging/calls/pictures/CallRecorder.h"

#include "messaging/base/CPLogServer.h"
#include "platform/base/Module.h"

#include <QDateTime>
#include <QDir>

using namespace media;

namespace {

constexpr std::size_t largestParameterSet = 96;

// A recording that began in this very second keeps its name.
QString freeName(const QDir &folder)
{
    // If the name for 10.00.05 is taken, 10.00.06 is tried, and so on.
    for (QDateTime time = QDateTime::currentDateTime();; time = time.addSecs(1))
        if (const QString name = time.toString("yyyy-MM-dd-HH.mm.ss") + ".mov"; !folder.exists(name))
            return folder.filePath(name);
}

}

bool CallRecorder::VideoStartRecord(const QString &folder)
{
    const std::scoped_lock lock(mutex);
    if (recording || folder.isEmpty())
        return false;
    QFile file(freeName(folder));
    // NewOnly fails if the file has come into being since the name was chosen, so nothing is
    // overwritten. The empty file holds the name until WriteHeader opens the movie under the same
    // path.
    if (!file.open(QFile::NewOnly)) {
        qCWarning(chirpa, "Could not open output file '%s'", qPrintable(file.fileName()));
        return false;
    }
    recording = {file.fileName()};
    return true;
}

CPResult<QString> CallRecorder::VideoStopRecord()
{
    std::unique_lock lock(mutex);
    // The recording is taken out under the lock but finished without it, so the thread that brings
    // the video does not wait for the disk.
    const std::optional<Recording> ended = std::exchange(recording, {});
    lock.unlock();
    if (!ended)
        return {};
    // A recording that never got its parameter sets has no movie and counts as finished: it ends
    // with an empty path and no error.
    const bool isFinished = !ended->movie || ended->movie->finish();
    const CPOutcome error = isFinished && !ended->hasFailed ? CPOutcome() : errors::DiskFull;
    if (ended->hasPictures && QFileInfo(ended->path).size() > 0)
        return {ended->path, error};
    QFile::remove(ended->path);
    return {.error = error};
}

void CallRecorder::WriteVideoNalu(const std::vector<ByteSpan> &units)
{
    const std::scoped_lock lock(mutex);
    if (!recording || recording->hasFailed)
        return;
    Bytes slices;
    bool isKey = false;
    for (const ByteSpan unit : units) {
        // Comes before the slices are written: when a picture arrives together with the missing
        // parameter sets, the movie opens here and that same picture is its first.
        recording->keep(unit);
        if (h264::isSlice(unit))
            h264::appendWithStartCode(slices, unit);
        isKey |= h264::typeOf(unit) == h264::KeySlice;
    }
    if (recording->movie && !slices.empty())
        recording->write(slices, isKey);
}

// Only the first set of each kind counts.
void CallRecorder::Recording::keep(ByteSpan unit)
{
    const int type = h264::typeOf(unit);
    Bytes &kept = type == h264::Sps ? sets.sps : sets.pps;
    if ((type != h264::Sps && type != h264::Pps) || !kept.empty() || unit.size() > largestParameterSet)
        return;
    append(kept, unit);
    // Reached only when a set has just been stored, and a stored set is not replaced, so the
    // header is attempted once per recording.
    if (!sets.sps.empty() && !sets.pps.empty())
        WriteHeader();
}

void CallRecorder::Recording::WriteHeader()
{
    // The function is looked up once per process. If there is none, or the size cannot be read
    // from the set, movie stays null and the recording has failed.
    static const auto open = modules::function<decltype(newMovieFile)>("messaging_video", "newMovieFile");
    if (const auto size = h264::codedSize(sets.sps); open && size)
        movie.reset(open(path, sets.withStartCodes(), *size));
    hasFailed = !movie;
    if (hasFailed)
        qCWarning(chirpa, "The header of the recording cannot be written");
}

void CallRecorder::Recording::write(ByteSpan slices, bool isKey)
{
    // The parameter sets go in front of the first picture as well as into the header.
    Bytes packet = hasPictures ? Bytes() : sets.withStartCodes();
    append(packet, slices);
    // After a failure WriteVideoNalu ignores further units, so the movie keeps what was written
    // before.
    hasFailed = !movie->write(packet, isKey);
    hasPictures |= !hasFailed;
    if (hasFailed)
        qCWarning(chirpa, "Error muxing video packet!!!");
}
