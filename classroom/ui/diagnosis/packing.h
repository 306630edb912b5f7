#pragma once

#include "classroom/ui/diagnosis/BKReport.h"

/// The disk work of the diagnosis, for one thread at a time. Each answers the zip that it has made, or nothing; what
/// could not be packed is never deleted.
namespace packing {

/// These logs and a new report go into a zip, and are deleted. What is gone by then is left out.
QString packLog(const BKReport &report, const QStringList &logs);
/// All logs and a new report go into a zip and stay; then that and the other zips of the last three days go into one.
QString activePackLog(const BKReport &report);

}
