#pragma once

#include <QStringList>

/// What the service does not offer for now.
struct ServiceManager {
    static ServiceManager &defaultServiceManager()
    {
        static ServiceManager manager;
        return manager;
    }

    QStringList banIDArray; // the subjects without instant tutoring, by their ids
};
