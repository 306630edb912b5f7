#include "tests/support/Fuzz.h"

#include "classroom/base/TextUtils.h"
#include "classroom/room/routine/IRoutine.h"

// The room's readers. Inputs that would make it fetch something are left out.
namespace {

RoomImpl &room() { return static_cast<RoomImpl &>(RoutineInstance()->GetRoom()); }

std::string nested(const std::string &root)
{
    std::string text;
    for (int depth = 0; depth < 2000; ++depth)
        text += '<' + root + '>';
    return text;
}

void messages(std::string_view data)
{
    room().users.own.userId = 7;
    room().messages.OnData(DATA_CODED, 0, false, data);
    room().messages.OnData(DATA_XML, 0, false, data);
    room().services.OnBroadMsgEx(std::string(data));
}

void configuration(std::string_view xml)
{
    for (const char *fetched : {"mediaUrl", "urllistapi", "logo"})
        if (xml.find(fetched) != xml.npos)
            return;
    room().configReader.OnConfigUpdate(xml, xml.size() % 4 == 0);
    room().privileges.Load(room().config.m_strGlobalPrivilegeXml);
}

void launchTexts(std::string_view text)
{
    Config config;
    ReadLaunchIni(text, true, config);
    (void)DecodeLaunchCode(text);
    (void)Base64Decode(text);
    (void)ReadVersion(text);
}

const FuzzTarget targets[] = {
    {"roomMessages",
     messages,
     {ModulePdu::Encode(RoomAvCtrlPdu{2, 0, 0, "x"}), ModulePdu::Encode(RoomAvCtrl2Pdu{6, 7}),
      ModulePdu::Encode(RoomQueryUserLogPdu{3, "7"}), "<ems type='rollCall2' senderId='5' timeout='2147483647'/>",
      "<?xml version='1.0'?><ems type='publicMsg'>&#x41;<![CDATA[b]]></ems>", nested("ems"),
      "<broadmessage><hongbao type='grab' userid='1' amount='2'/><tip total='-3'/></broadmessage>"}},
    {"roomConfiguration",
     configuration,
     {"<conf enablefakeuser='true'><video maxsize='40'/><doc><record id='1'>a</record></doc><audio/><time end='9'/>"
      "<lod><record><url>u</url></record></lod><relay><record/></relay><phrase><record/></phrase><leavingAction/></"
      "conf>",
      "<conf><globalpriviledge><priviledge id='a' bit='-65'><role type='3' granted='true'/></priviledge>"
      "</globalpriviledge><telmeeting><a b='c'/></telmeeting><record automode='1'/><as/><ft/></conf>",
      nested("conf")}},
    {"launchTexts",
     launchTexts,
     {"ConfID=1\r\nUserName=\xED\xA0\xBD\nUserPri=-9223372036854775808\n[IDC]\ncount=2\nurl1=a", "1.2.3.4",
      " YWJjZA==", HexString("api=a\nevtID=1\nuserID=2\nsiteID=3\nupdateRoot=\nproductName=\nproductLang=\n")}},
};

} // namespace
