#pragma once

#include "platform/ui/screens/WebEngine.h"
#include "platform/ui/screens/WebPage.h"
#include "tests/support/Screen.h"

#include <gtest/gtest.h>

#include <QTest>

// A student's eyes and hands in a web page. Elements are named by selectors.

constexpr int pagePatience = 30'000; // milliseconds; browsers start slowly side by side

inline QVariant run(WebPage *page, const QString &script)
{
    const auto result = std::make_shared<std::optional<QVariant>>();
    for (QObject *child : page->children())
        if (auto *engine = dynamic_cast<WebEngine *>(child))
            engine->run(script, [result](const QVariant &value) { *result = value; });
    EXPECT_TRUE(waitFor([&] { return result->has_value(); })) << qPrintable(script);
    return result->value_or(QVariant());
}

[[nodiscard]] inline bool comesTrue(WebPage *page, const QString &condition)
{
    const QDeadlineTimer deadline(pagePatience);
    while (!run(page, "try { Boolean(" + condition + ") } catch { false }").toBool())
        if (deadline.hasExpired() || waitFor([] { return false; }, 10))
            return false;
    return true;
}

inline QString element(const QString &selector, int index = 0)
{
    return QString("document.querySelectorAll('%1')[%2]").arg(selector).arg(index);
}

/// Of all elements that fit: their texts, or what stands in them.
inline std::vector<std::string> texts(WebPage *page, const QString &selector)
{
    EXPECT_TRUE(comesTrue(page, element("main > *")));
    std::vector<std::string> texts;
    const QString script = "[...document.querySelectorAll('%1')].map(each => each.value || each.textContent)";
    for (const QString &text : run(page, script.arg(selector)).toStringList())
        texts.push_back(text.toStdString());
    return texts;
}

[[nodiscard]] inline bool showsPicture(WebPage *page, const QString &selector = ".picture img")
{
    return comesTrue(page, element(selector) + ".naturalWidth");
}

/// The browser hands a touch to what it has drawn.
inline void letDraw(WebPage *page)
{
    run(page, "drawn = false; requestAnimationFrame(() => requestAnimationFrame(() => drawn = true))");
    EXPECT_TRUE(comesTrue(page, "drawn"));
}

inline void tapIn(WebPage *page, const QString &selector, int index = 0)
{
    const QString target = element(selector, index);
    ASSERT_TRUE(comesTrue(page, target + ".offsetWidth")) << qPrintable(target);
    run(page,
        target
            + ".scrollIntoView({block: 'nearest'}); wasTapped = false;"
              "addEventListener('click', () => wasTapped = true, true)");
    letDraw(page);
    const QVariantMap box = run(page, target + ".getBoundingClientRect().toJSON()").toMap();
    const QRect frame(box["x"].toInt(), box["y"].toInt(), box["width"].toInt(), box["height"].toInt());
    QTest::mouseClick(page->window()->windowHandle(), Qt::LeftButton, {}, page->mapTo(page->window(), frame.center()));
    ASSERT_TRUE(comesTrue(page, "wasTapped")) << qPrintable(target);
}

/// Letter by letter, as fast as no student can.
inline void typeIn(WebPage *page, const QString &selector, int index, const QString &text)
{
    tapIn(page, selector, index);
    for (const QChar letter : text)
        run(page, QString("document.execCommand('insertText', false, String.fromCharCode(%1))").arg(letter.unicode()));
}
