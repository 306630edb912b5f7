#include "classroom/net/Transport.h"

int ITransport::SendDataByUDP(CDataPackage &package, unsigned, int, std::uint8_t) { return SendData(package); }
