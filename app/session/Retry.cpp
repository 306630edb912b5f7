#include "app/session/Retry.h"

#include "platform/base/NetworkState.h"

using namespace std::chrono_literals;

Retry::Retry(std::function<void()> attempt, QObject *parent) : QObject(parent)
{
    pause.setSingleShot(true);
    pause.callOnTimeout(this, std::move(attempt));
    connect(&NetworkState::instance(), &NetworkState::changed, this, [this](NetworkState::Kind now) {
        if (pause.isActive() && now != NetworkState::Kind::None)
            pause.start(0);
    });
}

void Retry::later() { pause.start(20s); }

void Retry::stop() { pause.stop(); }
