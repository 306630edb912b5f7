#include "tests/classroom/support/HongbaoDiary.h"
#include "tests/support/Fuzz.h"

#include "classroom/conference/ping/PingTexts.h"
#include "classroom/conference/services/HongbaoAnswer.h"
#include "classroom/conference/services/UploadFile.h"
#include "classroom/conference/services/UploadService.h"

#include <cstdlib>

namespace {

void pingAnswer(std::string_view input)
{
    (void)ReadPingResult(input);
    (void)ReadPingInfo(input);
    const OtherServers others = ReadOtherServers(input);
    for (const PingCandidate &candidate : others.candidates)
        (void)candidate.MakeEntry("c", others.fileName);
}

void hongbaoAnswer(std::string_view input)
{
    HongbaoDiary diary;
    ReportHongbaoAnswer(HongbaoRequestType(1 + input.size() % 9), "e", input, diary);
    if (diary.lines.size() != 1)
        std::abort();
}

void pickAnswer(std::string_view input) { (void)CUploadFile::GetNodeAddress(CUploadService::ReadPickedNode(input)); }

const FuzzTarget targets[] = {
    {"pingAnswer",
     pingAnswer,
     {R"(<PingResult result="succeeded" connectsvr="tcp://a:1" ipowner="1" hostid="2"><conf></conf><other filename="t" svr="tcp://b:2" ipowner="3"/></PingResult>)",
      R"(<pinginfo><ping idc="a" ipowner="1" url="u"/> <ping idc='b' ipowner='2' url='v'></ping></pinginfo>)"}},
    {"hongbaoAnswer",
     hongbaoAnswer,
     {R"({"rc":0,"response":{"balance":1e10,"amount":-2.5,"total":3}})",
      R"({"rc":0,"response":[{"hongbaoid":"h","userid":"12","type":2,"touserid":"9","time":1e99,"best":true}]})"}},
    {"pickAnswer", pickAnswer, {R"({"a":[{"upload_url":"http://node:80/x"}]})"}},
};

} // namespace
