#pragma once

#include <QImage>
#include <QJsonObject>

#include <vector>

namespace service::teacher {

/// What the teacher shows and says, from the folder "lesson" beside this file.
struct Script {
    struct Page {
        QSize size;
        std::string data, animation;
    };

    /// The photo is page 0, on a white sheet like the slides.
    explicit Script(const QImage &photo);

    /// 16 kHz mono: the words of a beat; after the last one, the farewell. Empty when ffmpeg cannot decode them.
    [[nodiscard]] static std::vector<std::int16_t> speech(int beat);
    /// What to write back to the student's line.
    [[nodiscard]] QString answerTo(const QString &line) const;
    /// Whether the line is one of "goOn" or "goodbye".
    [[nodiscard]] bool says(const QString &line, const QString &kind) const;

    QJsonObject lesson;
    std::vector<Page> pages;
};

}
