#pragma once

#include "classroom/room/audio/AudioOperations.h"
#include "classroom/room/chat/ModuleChat.h"
#include "classroom/room/documents/ModuleDoc.h"
#include "classroom/room/files/ModuleFt.h"
#include "classroom/room/lottery/ModuleBC.h"
#include "classroom/room/playback/LodOperations.h"
#include "classroom/room/questions/ModuleQa.h"
#include "classroom/room/share/AsOperations.h"
#include "classroom/room/video/VideoOperations.h"
#include "classroom/room/votes/ModuleVote.h"

// The modules' share of IRoutine.
class AllModuleOperations : public AudioOperations,
                            public VideoOperations,
                            public AsOperations,
                            public LodOperations,
                            public ChatOperations,
                            public DocOperations,
                            public QaOperations,
                            public VoteOperations,
                            public FtOperations,
                            public LotteryOperations
{
protected:
    ~AllModuleOperations() = default;
};
