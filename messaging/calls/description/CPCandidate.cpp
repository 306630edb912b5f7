#include "messaging/calls/description/CPCandidate.h"

#include "messaging/base/TextUtils.h"

#include <span>

namespace {

const QString relayType = QStringLiteral("relayMS");

struct Field {
    const char *name;
    QString CPCandidate::*value;
    bool isNumber = false;
};
using Form = std::span<const Field>;

// In the order of the element's attributes.
constexpr Field iceForm[] = {
    {"component", &CPCandidate::component, true},
    {"foundation", &CPCandidate::foundation},
    {"generation", &CPCandidate::generation},
    {"id", &CPCandidate::candidateId, true},
    {"network", &CPCandidate::network},
    {"ip", &CPCandidate::ip},
    {"port", &CPCandidate::port, true},
    {"priority", &CPCandidate::priority, true},
    {"protocol", &CPCandidate::protocol},
    {"type", &CPCandidate::type},
    {"rel-addr", &CPCandidate::raddr},
    {"rel-port", &CPCandidate::rport, true},
};

constexpr Field conferenceForm[] = {
    {"conferenceId", &CPCandidate::candidateId},  {"serverIp", &CPCandidate::ip},
    {"serverPort", &CPCandidate::port, true},     {"rcode", &CPCandidate::rcode},
    {"channelId", &CPCandidate::channelId, true}, {"vchannelId", &CPCandidate::vchannelId, true},
};

constexpr Field relayForm[] = {
    {"type", &CPCandidate::type},           {"ip", &CPCandidate::ip},
    {"port", &CPCandidate::port},           {"protocol", &CPCandidate::protocol},
    {"component", &CPCandidate::component}, {"conferenceId", &CPCandidate::candidateId},
    {"channelId", &CPCandidate::channelId}, {"vchannelId", &CPCandidate::vchannelId},
    {"rcode", &CPCandidate::rcode},
};

CPCandidate read(Form form, const std::function<QString(const char *name)> &valueOf)
{
    CPCandidate candidate;
    for (const Field &field : form)
        candidate.*field.value = valueOf(field.name);
    return candidate;
}

CPCandidate read(Form form, const QJsonObject &dictionary)
{
    return read(form, [&](const char *name) { return safeStringValueForKey(dictionary, name); });
}

int leadingNumber(const QString &text)
{
    return int(std::clamp<long long>(std::strtoll(text.toLatin1().constData(), nullptr, 10), INT_MIN, INT_MAX));
}

}

CPCandidate CPCandidate::initWithIceDictionary(const QJsonObject &dictionary) { return read(iceForm, dictionary); }

CPCandidate CPCandidate::initWithRelayDictionary(const QJsonObject &dictionary)
{
    CPCandidate entry = read(relayForm, dictionary);
    if (entry.type.isEmpty())
        entry.type = relayType;
    return entry;
}

CPCandidate CPCandidate::initWithCandidateNode(const XMPPElement &candidate)
{
    return read(candidate.id().isEmpty() ? Form(conferenceForm) : Form(iceForm),
                [&](const char *name) { return candidate.attribute(name); });
}

CPCandidate CPCandidate::initWithConferenceNode(const XMPPElement &conference)
{
    CPCandidate entry = read(conferenceForm, [&](const char *name) { return conference.child(name).text; });
    entry.type = relayType;
    return entry;
}

QJsonObject CPCandidate::candidateToDictionary() const
{
    QJsonObject dictionary;
    for (const Field &field : type == relayType ? Form(conferenceForm) : Form(iceForm))
        if (const QString &value = this->*field.value; !value.isEmpty())
            dictionary[field.name] = field.isNumber ? QJsonValue(leadingNumber(value)) : QJsonValue(value);
    return dictionary;
}

XMPPElement CPCandidate::toElement() const
{
    XMPPElement candidate("candidate");
    for (const Field &field : iceForm)
        if (const QString &value = this->*field.value; !value.isEmpty())
            candidate.set(field.name, value);
    return candidate;
}
