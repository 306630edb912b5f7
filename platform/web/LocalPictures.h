#pragma once

#include "platform/ui/screens/WebEngine.h"

#include <QWebEngineUrlSchemeHandler>

class QWebEngineProfile;

/// Answers "picture:" and a path, in pages of our own, with the file that the application allows for it.
class LocalPictures : public QWebEngineUrlSchemeHandler
{
    Q_OBJECT

public:
    static constexpr const char *scheme = "picture";

    /// To be done once, before the browser starts.
    static void registerScheme();
    static void install(QWebEngineProfile &profile, WebEngine::PictureFile find);

    void requestStarted(QWebEngineUrlRequestJob *job) override;

private:
    LocalPictures(WebEngine::PictureFile find, QObject *parent);

    WebEngine::PictureFile find;
};
