#pragma once

#include "app/basicdata/ChooserView.h"

/// Asks for the textbook version of a subject.
class ScreenVersionView : public ChooserView
{
    Q_OBJECT

public:
    /// Whose remembered version is marked.
    enum class Type { SynchronousTest, StarTeacher };

    /// The subject is named with its section: "初中语文".
    ScreenVersionView(const QString &subject, Type type);

    static QString rememberedVersion(const QString &subject, Type type);

signals:
    void screenVersionWithVersion(const QString &version);
};
