/*
 * Answers two questions from the stored configuration: which session types get a module, and what
 * the leaving address looks like.
 */
#include "classroom/room/base/Config.h"

#include "classroom/base/Singleton.h"
#include "classroom/base/TextUtils.h"

Config &Config::Instance() { return CSingletonT<Config>::Instance(); }

bool Config::IsEnabled(SessionType type) const
{
    const std::map<SessionType, bool> gates{
        {SESSION_AUDIO, m_bAudioEnable},
        {SESSION_VIDEO, m_bVideoEnable},
        {SESSION_DOC, true},
        {SESSION_CHAT, true},
        {SESSION_QA, m_bQaEnable},
        {SESSION_VOTE, m_bVoteEnable},
        {SESSION_AS, m_bAsEnable},
        {SESSION_FT, m_bFtEnable},
        {SESSION_BC, m_bBroadcastEnable},
        {SESSION_LOD, m_bLodEnable},
    };
    // A type missing from the table counts as disabled; asking contains first keeps at from
    // throwing.
    return gates.contains(type) && gates.at(type);
}

std::string Config::MakeLeavingUrl(const std::string &address) const
{
    if (address.empty())
        return address;
    // For user 7, "bye" becomes "bye?userid=7&username=...", while "bye?a=1" goes on with
    // "&userid=7". Name and conference are encoded, so an & in them cannot split the query.
    return address + (address.find('?') == address.npos ? '?' : '&') + "userid=" + std::to_string(m_myInfo.m_dwUserID)
        + "&username=" + UrlEncode(m_myInfo.name) + "&confid=" + UrlEncode(m_strConfID);
}
