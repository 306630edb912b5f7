/*
 * Reads the launch text from the first line of input, builds the script and the teacher, enters
 * the room and runs the event loop. Further input or its end makes the teacher leave. The exit
 * code is 1 when the launch text is not accepted.
 */
#include "classroom/room/routine/IRoutine.h"
#include "service/teacher/Teacher.h"

#include <QCommandLineParser>
#include <QCoreApplication>
#include <QSocketNotifier>

#include <csignal>
#include <iostream>

#include <unistd.h>

int main(int argc, char **argv)
{
    QCoreApplication application(argc, argv);
    QCommandLineParser options;
    options.setApplicationDescription("The local service's teacher. His input is one line, the launch text of his room "
                                      "in Base64, and he closes the room when it ends.");
    options.addHelpOption();
    options.addOptions({{"photo", "The student's question.", "file"},
                        {"patient", "Goes on only when the student says so in the chat."}});
    options.process(application);

    std::string line;
    std::getline(std::cin, line);
    std::signal(SIGPIPE, SIG_IGN); // the service may end first
    RoutineSetLogLevel(0);

    // Declared before the teacher, who keeps a reference to it.
    const service::teacher::Script script{QImage(options.value("photo"))};
    service::teacher::Teacher teacher(script, options.isSet("patient"));
    // The notifier also fires at the end of input, which comes when the writing side closes.
    QSocketNotifier input(STDIN_FILENO, QSocketNotifier::Read);
    QObject::connect(&input, &QSocketNotifier::activated, [&] {
        // An ended input stays readable, so the notifier would fire again and again.
        input.setEnabled(false);
        teacher.leave();
    });
    return teacher.enter(QByteArray::fromBase64(QByteArray::fromStdString(line)).toStdString()) ? application.exec()
                                                                                                : 1;
}
