#pragma once

#include <QString>

/// Sharing with friends through other programs. None of them runs on this machine, so a page with the text, the link
/// and its QR code stands in: the student copies them, or takes a photo of the code with the phone that has the program.
namespace sharing {

enum class App { WeChat, QQ };

/// As the configuration's entry "installedApps" says.
[[nodiscard]] bool isInstalled(App app);

struct Content {
    QString title = {};
    QString text = {};
    QString address = {}; // shown and coded only when it is a web address
    QString picture = {}; // the address of a small picture beside the text
};

/// The channel's name is the page's title: "微信好友".
void share(const QString &channel, const Content &content);

}
