#pragma once

#include <QString>

class ViewController;
struct ChatOpening;

/// The screens that one area of the client opens in another. app/shell/Destinations.cpp makes them.
namespace destinations {

// The tabs
ViewController *home();
ViewController *messages();
ViewController *me();

// The home page's menu
ViewController *practice();
ViewController *listening();
ViewController *classics();
ViewController *homework();
ViewController *lives();
ViewController *tutoringCamera();
ViewController *askQuestion();
/// Opens the scan screen, or tells why the camera may not be used.
void scan(ViewController &from);

// The me tab
ViewController *wallet();
ViewController *points();
ViewController *ownQuestions();
ViewController *wrongQuestions();
ViewController *collection();
ViewController *downloads();

// A chat, and what its bar button shows of a group or a chat room.
ViewController *chat(const ChatOpening &opening);
ViewController *groupDetail(const QString &groupId);
ViewController *chatroomDetail(const QString &chatroomId);
/// To be presented; it plays an MP4 file.
ViewController *moviePlayer(const QString &path);

// The contacts page of the message tab, which hears of the engine's events by itself, and what leads on from there.
ViewController *contacts();
ViewController *addFriend();
ViewController *systemMessages();
ViewController *messagingSettings();
ViewController *blockList();

// Lessons and money. A completed top-up returns to the screen that opened it; with fromOTO, its way back leads past it.
ViewController *lesson(const QString &address);
ViewController *payment(const QString &lessonId, const QString &price);
ViewController *topUp(bool fromOTO = false);

// The account. The login screen closes itself after a sign-in; its way back leads to the home page, or with backView to
// the screen that showed it.
ViewController *login(bool backView = false);
/// Whether the student is at a login, or at what he has opened from there.
[[nodiscard]] bool isAtLogin();
ViewController *schoolPicker();

ViewController *guide();

}
