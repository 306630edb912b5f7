#pragma once

#include "app/common/Listener.h"

#include <QStringList>

/// Hands something to the program that the student has chosen for it, by one of the desktop's tools ("xdg-open").
/// The program lives on when the client ends. Only a failure is told, with the tool's name: some tools stay until the
/// student has closed the program.
void handOver(const QString &tool, const QStringList &arguments, const Listener<QString> &failed);
