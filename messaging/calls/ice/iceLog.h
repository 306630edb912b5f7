#pragma once

class QString;

/// Adds a line to the story of the negotiations, "icelog.txt" among the engine's logs. No password, member code or
/// whole description belongs in it.
void iceLog(const QString &line);
