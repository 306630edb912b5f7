/*
 * Pulls licences, end time and audio codec out of an XML text by tag name. Take lets Read write
 * into the ConfParam first and only then decides whether the text replaces the stored one, so a
 * refused text has still changed the parameters. GetConfCodec later reads from the stored text
 * alone.
 */
#include "classroom/conference/core/PingConfiguration.h"

#include "classroom/base/TextUtils.h"

namespace {

// Empty when there is none.
std::string element(std::string_view xml, std::string_view tag, std::size_t position = 0)
{
    return GetXmlElementValue(xml, position, tag, true).value_or("");
}

// Leaves the number as it is when the attribute is missing or empty.
void read(std::string_view element, std::string_view attribute, std::uint32_t &number)
{
    if (const auto value = GetXmlAttributeValue(element, attribute); value && !value->empty())
        number = std::uint32_t(LeadingNumber(*value));
}

} // namespace

void PingConfiguration::Take(const std::string &xml, ConfParam &param)
{
    // The first text is kept whatever codec it names, since there is nothing yet to hold on to.
    if (!xml.empty() && (Read(xml, param) || text.empty()))
        text = xml;
}

bool PingConfiguration::Read(const std::string &xml, ConfParam &param)
{
    std::size_t position = 0;
    const auto license = GetXmlElementValue(xml, position, "license", true);
    if (!license)
        return true;
    read(*license, "site", param.siteLicences);
    read(*license, "conf", param.confLicences);
    read(*license, "panelist", param.panelists);
    if (param.serviceType == 3 || param.serviceType == 7 || param.serviceType == 8)
        param.m_dwConfFlag |= CONF_FLAG_LICENSED;

    const std::string time = element(xml, "time", position);
    if (time.empty())
        return true;
    read(time, "end", param.endTime);

    // Starting from the known codec makes a text that names none count as equal. With 4 known, a
    // text naming 5 returns false; with 0 known, 5 is adopted and returns true.
    std::uint32_t named = codec;
    read(element(xml, "audio"), "codec", named);
    if (codec == 0)
        codec = named;
    return named == codec;
}

std::uint32_t PingConfiguration::GetConfCodec() const
{
    std::uint32_t named = 0;
    read(element(element(text, "conf"), "audio"), "codec", named);
    return named;
}
