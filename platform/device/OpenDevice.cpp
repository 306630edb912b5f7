#include "platform/device/OpenDevice.h"

#include "platform/base/Configuration.h"
#include "platform/base/Module.h"
#include "platform/base/Texts.h"
#include "platform/base/WorkQueue.h"
#include "platform/device/StandIns.h"

#include <QCoreApplication>

#include <deque>
#include <future>

namespace device {
namespace {

QString key(Kind kind) { return std::array{"microphone", "speaker", "camera"}[std::size_t(kind)]; }

// A thread of the devices. It ends with the application object, which it needs; devices may be ended later still.
class DeviceThread
{
public:
    static DeviceThread &of(Kind kind)
    {
        static DeviceThread &sound = *new DeviceThread("sound"), &camera = *new DeviceThread("camera"); // for good
        return kind == Kind::camera ? camera : sound;
    }

    void post(std::function<void(QObject *owner)> work)
    {
        const std::scoped_lock lock(mutex);
        if (queue)
            queue->async([this, work = std::move(work), owner = queue->context()] { inTurn(std::bind(work, owner)); });
    }

private:
    explicit DeviceThread(const QString &name) : queue(std::make_unique<WorkQueue>(name))
    {
        qAddPostRoutine([] {
            of(Kind::speaker).end();
            of(Kind::camera).end();
        });
    }

    // Qt handles events while it closes a device. Work that comes meanwhile waits, or it would close it once more.
    void inTurn(std::function<void()> work)
    {
        due.push_back(std::move(work));
        if (due.size() > 1)
            return;
        for (; !due.empty(); due.pop_front())
            due.front()();
    }

    void end()
    {
        post([](QObject *owner) { qDeleteAll(QObjectList(owner->children())); });
        std::unique_lock lock(mutex);
        const auto ending = std::move(queue);
        lock.unlock();
    }

    std::mutex mutex;
    std::unique_ptr<WorkQueue> queue;
    std::deque<std::function<void()>> due; ///< only the queue's thread has it; the first is running
};

Hardware *machine()
{
    static const auto find = modules::function<Hardware *()>("platform_multimedia", "machineHardware");
    return find ? find() : nullptr;
}

// Qt follows the coming and going of devices on the thread that first asks for them, so that must be one of ours.
void discover(Kind kind)
{
    auto done = std::make_shared<std::promise<void>>();
    const auto found = done->get_future();
    DeviceThread::of(kind).post([kind, done = std::move(done)](QObject *) {
        machine()->names(kind);
        done->set_value();
    });
    found.wait();
}

// Who asks for devices then need not wait for one that is being opened.
std::atomic<bool> &isDiscovered(Kind kind)
{
    static std::atomic<bool> sound, cameras;
    return kind == Kind::camera ? cameras : sound;
}

}

QStringList OpenDevice::names(Kind kind)
{
    if (const QString standIn = configuration::text(key(kind)); !standIn.isEmpty())
        return StandIns(standIn).names(kind);
    if (!machine())
        return {};
    if (!isDiscovered(kind)) {
        discover(kind);
        isDiscovered(kind) = true;
    }
    return machine()->names(kind);
}

OpenDevice::OpenDevice(Kind kind, Failed failed) : kind(kind), standIn(configuration::text(key(kind)))
{
    state->failed = std::move(failed);
}

OpenDevice::~OpenDevice()
{
    post([](Hardware::Running &running) { delete &running; });
    const std::scoped_lock lock(state->mutex);
    state->open = false;
}

void OpenDevice::open(Opener opener)
{
    const auto reason = [kind = kind](const char *what) { return text(key(kind) + '.' + what); };
    DeviceThread::of(kind).post([=, kind = kind, standIn = standIn, state = state](QObject *owner) {
        if (const std::scoped_lock lock(state->mutex); !state->open) // ended before its turn
            return;
        StandIns standIns(standIn);
        Hardware *hardware = standIn.isEmpty() ? machine() : &standIns;
        if (!hardware || hardware->names(kind).isEmpty())
            return state->fail(reason("missing"), false);
        if (standIn.isEmpty())
            isDiscovered(kind) = true;
        const auto lost = [=] {
            DeviceThread::of(kind).post([state](QObject *) { delete state->running; });
            state->fail(reason("lost"));
        };
        state->running = opener(*hardware, lost).release();
        if (!state->running)
            return state->fail(reason("unusable"));
        state->running->setParent(owner);
        state->isWorking = true;
    });
}

void OpenDevice::post(std::function<void(Hardware::Running &)> work)
{
    DeviceThread::of(kind).post([work = std::move(work), state = state](QObject *) {
        if (state->running)
            work(*state->running);
    });
}

void OpenDevice::State::fail(const QString &reason, bool isFault)
{
    const std::scoped_lock lock(mutex);
    isWorking = false;
    if (!std::exchange(open, false))
        return;
    if (isFault)
        qWarning("A device failed: %s", qPrintable(reason));
    if (failed)
        failed(reason);
}

}
