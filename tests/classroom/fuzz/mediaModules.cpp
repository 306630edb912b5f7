#include "tests/support/Fuzz.h"

#include "classroom/room/playback/LodId.h"
#include "classroom/room/routine/IRoutine.h"

using namespace std::string_literals;

// What the modules of video, shared desktop and playback read. The engines behind them have targets of their own.
namespace {

template <class Module>
Module &module()
{
    RoutineInstance()->GetRoom().users.own.userId = 7;
    return RoutineInstance()->GetRoom().module<Module>();
}

std::string bytesOf(UnitView unit)
{
    CDataPackage package;
    return Encode(unit, package) == UC_OK ? package.FlattenPackage() : "";
}

void videoControls(std::string_view data) { module<ModuleVideo>().OnReceiveData(DATA_CODED, 0, data); }

const std::string record = "\1\x42\0\x0A\xFF\xE1\0\4\x67\x42\0\x0A\1\0\2\x68\xCE"s;

// A description starts a thread, so most inputs are taken for frames only.
void sharedScreens(std::string_view data)
{
    static unsigned turn = 0;
    Config::Instance().hasHardDecoder = turn / 1000 % 4 != 0;
    ModuleAs &share = module<ModuleAs>();
    if (++turn % 100 == 0)
        share.OnReceiveData(0, 0, ModulePdu::Encode(pdu_as_info{record, 16, 16}));
    if (ModulePdu::PeekType(data) != pdu_as_info::type || turn % 10 == 0)
        share.OnReceiveData(0, 0, data);
    else
        (void)ModulePdu::Decode<pdu_as_info>(data);
    RoutineHeartBeat();
}

void playback(std::string_view data)
{
    static unsigned turn = 0;
    if (++turn % 1000 == 0) // the list grows with every file that is named
        RoutineRelease();
    module<ModuleLod>().OnReceiveData(DATA_CODED, 0, data);
    (void)LodId::Parse(data);
}

const FuzzTarget targets[] = {
    {"videoControls",
     videoControls,
     {bytesOf(CUcAvModuleVideoParamForce{1, 320, 240, 15}), bytesOf(CUcAvModuleAvActiveNotify{1, 1}),
      bytesOf(CUcAvModulePduAvBroadNotify{1}), bytesOf(CUcAvModuleForceKeyFrame{1})}},
    {"sharedScreens",
     sharedScreens,
     {ModulePdu::Encode(pdu_as_info{record, 16, 16}), ModulePdu::Encode(pdu_as_cmd{AS_CMD_BEGIN}),
      ModulePdu::Encode(pdu_as_data{1, 0, CDataPackage("\0\0\0\1\6\0\0\0\3\x65\x88\x84"s)})}},
    {"playback",
     playback,
     {ModulePdu::Encode(LodCommandPdu{1, "local*7*a*b", 1, 1}), "relay*-1*a*b*c*d",
      bytesOf(CUcLiveOnDemandLiveFileRspnEx1{0, 0, 9, 1, 0, "local*8*a*b"}),
      bytesOf(CUcLiveOnDemandLiveFileRspn{0, 2, 0, "local*8*a*b"}), bytesOf(CUcLiveOnDemandLiveFileRspn{0, 2, 0, ""}),
      bytesOf(CUcLiveOnDemandLiveFileRspnEx{0, 3, 1, 1, "b"}),
      bytesOf(CUcLiveOnDemandtypeLiveStatus{5, "local*8*a*b"})}},
};

} // namespace
