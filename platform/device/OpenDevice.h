#pragma once

#include "platform/device/Hardware.h"

#include <QPointer>

#include <mutex>

namespace device {

/// The device is missing, cannot be opened or has vanished. Called once, with words for the student; nothing follows.
using Failed = std::function<void(const QString &reason)>;

/// What Microphone, Speaker and Camera share. Each works for as long as it lives, and may be made and ended on any
/// thread, with or without an event loop, while the application object exists. Making one never waits.
///
/// Callbacks come on a thread of the devices: one for all sound, another for cameras. Ending a device waits for a
/// callback that is under way, and none comes afterwards; so hold no lock meanwhile that the callback takes. A callback
/// may end its own device.
class OpenDevice
{
public:
    OpenDevice(const OpenDevice &) = delete;

    /// What the machine, or the configuration in its place, has of a kind.
    static QStringList names(Kind kind);

    /// Opening takes its time, on the devices' thread; until then nobody knows.
    bool isWorking() const { return state->isWorking; }

protected:
    using Opener = std::function<std::unique_ptr<Hardware::Running>(Hardware &, Hardware::Lost)>;

    OpenDevice(Kind kind, Failed failed);
    ~OpenDevice();

    void open(Opener opener);
    void post(std::function<void(Hardware::Running &)> work);
    bool isStandIn() const { return !standIn.isEmpty(); }

    /// The callback, made silent from the moment that the device ends or fails.
    template <typename... Arguments>
    std::function<void(Arguments...)> guarded(std::function<void(Arguments...)> callback) const
    {
        return [state = state, callback = std::move(callback)](Arguments... arguments) {
            const std::scoped_lock lock(state->mutex);
            if (state->open)
                callback(arguments...);
        };
    }

private:
    struct State {
        std::recursive_mutex mutex;
        bool open = true;
        std::atomic<bool> isWorking = false;
        Failed failed;
        QPointer<Hardware::Running> running; // belongs to the devices' thread

        /// A device that was never there is no fault of the machine, and stays out of the log.
        void fail(const QString &reason, bool isFault = true);
    };

    Kind kind;
    QString standIn;
    std::shared_ptr<State> state = std::make_shared<State>();
};

}
