#include "classroom/base/ProcessRecord.h"

#include <fcntl.h>
#include <unistd.h>

#include <cstdio>

ProcessRecord::ProcessRecord(const std::string &path)
{
    // The folder is open to everyone, so the file is always a new one: never a link that somebody laid out there.
    unlink(path.c_str());
    file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_NOFOLLOW | O_CLOEXEC, 0600);
    if (file >= 0)
        dprintf(file, "Current Program PID = %d\n", int(getpid()));
}

ProcessRecord::~ProcessRecord()
{
    if (file >= 0) {
        dprintf(file, "**************  This is the end of current log message  **************\n");
        close(file);
    }
}
