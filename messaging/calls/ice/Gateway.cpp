/*
 * Finds out how a network without a way to IPv4 embeds such addresses in IPv6, and rewrites
 * addresses in the same manner. The constructor looks for a known address inside the name server's
 * answers; the answer that matches becomes the template for ipv4_to_ipv6().
 */
#include "messaging/calls/ice/Gateway.h"

#include "messaging/calls/ice/iceLog.h"
#include "messaging/calls/sockets/CallSocket.h"

#include <QHostInfo>

namespace {

// The ninth byte belongs to neither the prefix nor the address.
Q_IPV6ADDR embed(Q_IPV6ADDR into, int prefix, quint32 ipv4)
{
    // Highest byte first: with prefix 6, 0xc00000aa puts c0, 00, 00 and aa into bytes 6, 7, 9 and
    // 10.
    for (int at = prefix, shift = 24; shift >= 0; ++at, shift -= 8) {
        if (at == 8)
            ++at;
        into[at] = quint8(ipv4 >> shift);
    }
    return into;
}

}

Gateway::Gateway(const QList<QHostAddress> &known)
{
    for (const QHostAddress &address : known) {
        const Q_IPV6ADDR bytes = address.toIPv6Address();
        // An answer matches when writing a known address into it changes nothing; the first match
        // stays.
        for (int prefix : {12, 8, 7, 6, 5, 4})
            for (quint32 ipv4 : {0xc00000aau, 0xc00000abu})
                if (address.protocol() == QHostAddress::IPv6Protocol && !example
                    && QHostAddress(embed(bytes, prefix, ipv4)) == address)
                    example = {bytes, prefix};
    }
}

Gateway Gateway::towards(const Endpoint &ipv4)
{
    if (ipv4.isNull() || !CallSocket::addressTowards(ipv4).isNull())
        return {};
    const Gateway found(QHostInfo::fromName("ipv4only.arpa").addresses());
    iceLog(QString("detected env af: %1").arg(found.example ? "ipv6" : "ipv4"));
    return found;
}

QHostAddress Gateway::ipv4_to_ipv6(const QHostAddress &address) const
{
    if (!example || address.protocol() != QHostAddress::IPv4Protocol)
        return address;
    return QHostAddress(embed(example->address, example->prefix, address.toIPv4Address()));
}
