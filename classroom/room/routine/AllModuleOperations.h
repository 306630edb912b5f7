/*
 * Joins the operations of ten modules into one base class by public inheritance, so that a class
 * derived from it offers them all as its own. A method name found in two of the bases would make a
 * plain call ambiguous.
 */
#pragma once

#include "classroom/room/audio/AudioOperations.h"
#include "classroom/room/chat/ChatOperations.h"
#include "classroom/room/documents/DocOperations.h"
#include "classroom/room/files/FtOperations.h"
#include "classroom/room/lottery/LotteryOperations.h"
#include "classroom/room/playback/LodOperations.h"
#include "classroom/room/questions/QaOperations.h"
#include "classroom/room/share/AsOperations.h"
#include "classroom/room/video/VideoOperations.h"
#include "classroom/room/votes/VoteOperations.h"

/// The modules' share of IRoutine.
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
    // Protected and not virtual: nobody outside can delete an object through a pointer to this
    // class.
    ~AllModuleOperations() = default;
};
