#pragma once

#include <QString>

class QObject;

/// Sharing with friends through other programs. None of them runs on this machine, so a page with the text, the link
/// and its QR code stands in: the student copies them, or takes a photo of the code with the phone that has the
/// program.
namespace sharing {

enum class App { WeChat, QQ };

/// As the configuration's entry "installedApps" says.
[[nodiscard]] bool isInstalled(App app);

/// One way to share within a program: "朋友圈".
struct Channel {
    App app;
    const char *name;
    const char *picture = "";
};

struct Content {
    QString title = {};
    QString text = {};
    QString address = {}; // when it is no web address, our own page for that program takes its place
    QString picture = {}; // the address of a small picture beside the text
};

void share(const Channel &channel, const Content &content, QObject *owner);

}
