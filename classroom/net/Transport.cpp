#include "classroom/net/Transport.h"

int ITransport::SendDataByUDP(CDataPackage &package, unsigned, int, std::uint8_t) { return SendData(package); }

int SendLimits::Check(std::size_t length, unsigned mode) const
{
    if (!datagrams || mode == SEND_RELIABLE)
        return length <= (datagrams ? reliable : plain) ? UC_OK : UC_ERROR_TOO_LONG;
    return length <= (mode == SEND_PLAIN ? plain : channel) ? UC_OK : UC_ERROR_INVALID_ARGUMENT;
}
