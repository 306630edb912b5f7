#pragma once

#include "classroom/conference/services/HongBao.h"

enum class HongbaoRequestType { Balance = 1, Create, CreateToUser, Grab, GrabLog, List, UserGrabLog, TipTotal, TipTop };

/// Makes exactly one call of the sink out of whatever the service has answered to a request.
void ReportHongbaoAnswer(HongbaoRequestType type, const std::string &id, std::string_view body, IHongBaoSink &sink);
