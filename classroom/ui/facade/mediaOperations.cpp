#include "classroom/ui/facade/Call.h"

using Manager = BKBroadcastManager;

// Sound

bool Manager::activateMicrophone() { return logged().forward(&IRoutine::AudioOpenMic); }

bool Manager::inactivateMicrophone() { return logged().forward(&IRoutine::AudioCloseMic); }

bool Manager::muteMicrophone(bool mute)
{
    return logged(QString("bMute: %1").arg(mute)).forward(&IRoutine::AudioMuteMic, mute);
}

bool Manager::isMicrophoneMute() { return logged().forward(&IRoutine::AudioIsMicMute); }

qint64 Manager::microphoneVolume() { return logged().forward(&IRoutine::AudioGetMicVolume); }

bool Manager::setMicrophoneVolume(qint64 volume)
{
    return logged().forward(&IRoutine::AudioSetMicVolume, quint16(volume));
}

bool Manager::activateSpeaker()
{
    RoutineActivateSpeaker();
    return logged().forward(&IRoutine::AudioOpenSpeaker);
}

bool Manager::inactivateSpeaker() { return logged().forward(&IRoutine::AudioCloseSpeaker); }

bool Manager::muteSpeaker(bool mute)
{
    return logged(QString("bMute: %1").arg(mute)).forward(&IRoutine::AudioMuteSpeaker, mute);
}

bool Manager::isSpeakerMute() { return logged().forward(&IRoutine::AudioIsSpeakerMute); }

qint64 Manager::speakerVolume() { return logged().forward(&IRoutine::AudioGetSpeakerVolume); }

bool Manager::setSpeakerVolume(qint64 volume)
{
    return logged().forward(&IRoutine::AudioSetSpeakerVolume, quint16(volume));
}

// Video

bool Manager::activateCamera()
{
    chooseUsualCamera();
    return logged().forward(&IRoutine::VideoOpenCamera);
}

bool Manager::inactivateCamera() { return logged().forward(&IRoutine::VideoCloseCamera); }

// The camera starts only when the server has given it a channel.
void Manager::switchToBackCamera(bool back, bool landScape)
{
    inactivateCamera();
    activateCamera();
    usingBackCamera = back;
    cameraLandScape = landScape;
}

bool Manager::displayVideo(qint64 userID)
{
    return logged(QString("userID: %1").arg(userID)).forward(&IRoutine::VideoDisplay, userID);
}

bool Manager::undisplayVideo(qint64 userID)
{
    return logged(QString("userID: %1").arg(userID)).forward(&IRoutine::VideoUndisplay, userID);
}

bool Manager::setVideo(qint64 userID, bool active)
{
    return logged(QString("userID:  %1  active: %2").arg(userID).arg(active))
        .forward(&IRoutine::VideoActive, userID, active);
}

void Manager::stopLod(Text id)
{
    if (mRoutine && !id.isNull())
        quiet().forward(&IRoutine::LodStop, id);
}
