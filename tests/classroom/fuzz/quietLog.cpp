#include "classroom/base/LogWrapper.h"

// Nearly every input is refused with a line in the log.
static const bool quiet = (CLogWrapper::Instance().SetLogLevel(LogLevel::Nothing), true);
