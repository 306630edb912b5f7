#pragma once

#include <QFile>
#include <QTemporaryDir>

/// For as long as it lives, the only programs that the client finds are the shell scripts of the test.
class FakePrograms
{
public:
    FakePrograms() { qputenv("PATH", folder.path().toUtf8()); }
    ~FakePrograms() { qputenv("PATH", realPath); }

    /// The program notes its arguments before it does what the script says.
    void install(const QString &name, const QByteArray &script = {})
    {
        QFile program(folder.filePath(name));
        program.open(QIODevice::WriteOnly);
        program.write("#!/bin/sh\nPATH=/usr/bin:/bin\n"
                      R"(printf '%s\n' "$@" > "$0.new" && mv "$0.new" "$0.arguments")"
                      "\n"
                      + script);
        program.setPermissions(program.permissions() | QFile::ExeOwner);
    }

    /// Of its last run; empty before the first.
    QStringList argumentsOf(const QString &name) const
    {
        QFile noted(folder.filePath(name + ".arguments"));
        return noted.open(QIODevice::ReadOnly) ? QString(noted.readAll()).split('\n', Qt::SkipEmptyParts)
                                               : QStringList();
    }

    void forget(const QString &name) { QFile::remove(folder.filePath(name + ".arguments")); }

private:
    QTemporaryDir folder;
    QByteArray realPath = qgetenv("PATH");
};
