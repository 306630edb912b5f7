#pragma once

/// Gives the classroom's engines this machine's microphone and speaker. Call it before the first audio engine is made.
void installSoundDevices();
