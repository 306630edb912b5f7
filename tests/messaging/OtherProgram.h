#pragma once

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QProcess>

/// The running test once more, as a process of its own that plays a role. Its home holds its "configuration.json".
class OtherProgram : public QProcess
{
public:
    /// Empty in the test itself.
    static QString role() { return qEnvironmentVariable("TEST_ROLE"); }

    OtherProgram(const QString &home, const QString &role)
    {
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert("TOVANI_HOME", home);
        environment.insert("TOVANI_CONFIGURATION", home + "/configuration.json");
        environment.insert("TEST_ROLE", role);
        setProcessEnvironment(environment);
        setProcessChannelMode(MergedChannels);
        const testing::TestInfo &test = *testing::UnitTest::GetInstance()->current_test_info();
        start(QCoreApplication::applicationFilePath(),
              {QString("--gtest_filter=%1.%2").arg(test.test_suite_name(), test.name())});
    }

    ~OtherProgram() override
    {
        kill();
        waitForFinished();
    }

    /// Waits for its end.
    testing::AssertionResult succeeds()
    {
        waitForFinished(100'000);
        if (state() == NotRunning && exitStatus() == NormalExit && exitCode() == 0)
            return testing::AssertionSuccess();
        return testing::AssertionFailure() << readAll().toStdString();
    }
};
