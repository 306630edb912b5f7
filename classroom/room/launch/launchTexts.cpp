#include "classroom/room/launch/launchTexts.h"

#include "classroom/base/TextUtils.h"
#include "classroom/room/launch/IniReader.h"

namespace {

constexpr int mostIdcs = 1000;
constexpr std::uint32_t tabletUser = 7, phoneUser = 8;

int hexDigit(char letter)
{
    const std::size_t value = std::string_view("0123456789abcdef").find(letter);
    return value < 16 ? int(value) : 0;
}

std::optional<std::string> valueOf(const std::string &lines, std::string_view key)
{
    const std::size_t start = lines.find(key), end = lines.find('\n', start);
    if (end == lines.npos)
        return std::nullopt;
    return lines.substr(start + key.size(), end - start - key.size());
}

std::vector<IdcEntry> readIdcs(IniReader &ini)
{
    ini.section = "IDC";
    std::vector<IdcEntry> idcs;
    for (int number = 1, count = std::min(ini.GetInt("count"), mostIdcs); number <= count; ++number) {
        const std::string n = std::to_string(number);
        idcs.push_back({ini.GetString("id" + n), ini.GetString("name" + n), std::uint32_t(ini.GetInt("type" + n)),
                        ini.GetString("url" + n)});
    }
    return idcs;
}

} // namespace

std::optional<LaunchCode> DecodeLaunchCode(std::string_view hex)
{
    std::string lines;
    for (std::size_t at = 0; at + 1 < hex.size(); at += 2)
        lines += char(hexDigit(hex[at]) << 4 | hexDigit(hex[at + 1]));
    for (const char *key : {"api=", "evtID=", "userID=", "siteID=", "updateRoot=", "productName=", "productLang="})
        if (!valueOf(lines, key))
            return std::nullopt;
    return LaunchCode{*valueOf(lines, "api="), *valueOf(lines, "evtID="), *valueOf(lines, "userID="),
                      *valueOf(lines, "siteID=")};
}

VersionNumber ReadVersion(std::string_view text)
{
    VersionNumber version{};
    for (std::int64_t &part : version) {
        const std::size_t dot = text.find('.');
        if (dot == text.npos && &part != &version.back())
            break;
        part = LeadingNumber(text);
        text.remove_prefix(dot + 1);
    }
    return version;
}

void ReadLaunchIni(std::string_view text, bool isPhone, Config &config)
{
    static constexpr std::pair<const char *, std::string Config::*> texts[] = {
        {"ALBAddress", &Config::m_strALBAddress},
        {"ALBAddress2", &Config::m_strALBAddress2},
        {"IDCId_Top", &Config::m_strIDCTop},
        {"ConfID", &Config::m_strConfID},
        {"ConfPassword", &Config::m_strConfPassword},
        {"UploadCtrlServerUrl", &Config::m_strUploadCtrlServerUrl},
        {"HostPassword", &Config::m_strHostPassword},
        {"eventUrl", &Config::m_strEventUrl},
        {"webApiUrl", &Config::m_strWebApiUrl},
        {"LodPluginUrl", &Config::m_strLodPluginUrl},
        {"DiagnoseUploadUrl", &Config::m_strDiagnoseUploadUrl},
    };
    IniReader ini(text);
    for (const auto &[key, member] : texts)
        config.*member = ini.GetString(key);
    config.m_strConfName = SanitiseName(ini.GetString("ConfName"));
    config.m_nClassType = ini.GetInt("ClassType");
    config.m_nServiceType = ini.GetInt("ServiceType");
    config.m_llGlobalUserID = std::uint64_t(ini.GetInt64("GlobalUserID"));
    config.m_llOwnerSiteID = std::uint64_t(ini.GetInt64("OwnerSiteID"));
    config.m_bNeedPing = ini.GetInt("NeedPing");
    config.m_bInvisibleUser = ini.GetInt("InvisibleUser");
    config.m_nUserRole = ini.GetInt("UserRole");
    config.m_myInfo = {.m_dwUserID = config.m_llGlobalUserID,
                       .role = std::uint8_t(config.m_nUserRole),
                       .privileges = std::uint64_t(ini.GetInt("UserPri")),
                       .userType = isPhone ? phoneUser : tabletUser,
                       .name = SanitiseName(ini.GetString("UserName")),
                       .userData = ini.GetString("UserInfo")};
    config.m_idcList = readIdcs(ini);
}
