#pragma once

#include "tests/classroom/net/tp/TestTransport.h"
#include "tests/classroom/support/EngineTest.h"
#include "tests/classroom/support/FakeClock.h"

#include "classroom/base/LogWrapper.h"

/// TP endpoints on the main thread, in a time of the test's own.
class TPTest : public EngineTest
{
protected:
    TPTest() { CLogWrapper::Instance().SetLogLevel(LogLevel::Error); }
    ~TPTest() override { CLogWrapper::Instance().SetLogLevel(LogLevel::Func); }

    FakeClock clock;
};
