#pragma once

#include "platform/device/OpenDevice.h"

#include <QTimer>

namespace device {

/// Keeps a device open for as long as it is wanted: it is opened when it appears, and anew after it has failed and when
/// others of its kind come or go. It lives on one thread, which needs an event loop.
class KeptDevice : public QObject
{
public:
    using Opener = std::function<std::shared_ptr<OpenDevice>(Failed)>;

    /// `failed` comes on this thread, and again only after the device has worked.
    KeptDevice(Kind kind, Failed failed);

    void open(Opener opener);
    /// Waits for a callback that is under way.
    void close();
    /// Does nothing while it is closed.
    void reopen();
    bool isOpen() const { return bool(opener); }

protected:
    /// Comes after `failed`, once the device works again.
    virtual void hasComeBack() {}

    const Kind kind;

private:
    void look();
    void onFailed(const QString &reason);

    const Failed failed;
    Opener opener;
    QStringList present;
    bool broken = false;
    bool told = false;
    QTimer watch{this};
    std::shared_ptr<OpenDevice> opened;
};

}
