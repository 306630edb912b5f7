#pragma once

#include "classroom/conference/units/UploadUnits.h"
#include "service/classroom/Reception.h"
#include "service/classroom/UnitPort.h"
#include "service/classroom/WebPort.h"

namespace service::classroom {

/// Takes files, also the diagnoses that are posted to "/diagnosis", and keeps them in memory. The page that picks a
/// node names this one.
class UploadNode
{
public:
    struct File {
        std::string name, bytes;
    };

    UploadNode(Reception &reception, WebPort &web);

    std::vector<File> files; ///< those that have arrived whole
    UnitPort port{[this](Link &link) { accept(link); }};

private:
    struct Arriving {
        File file;
        std::uint32_t size;
    };

    WebAnswer takeDiagnosis(std::string_view form);
    void accept(Link &link);
    void on(Link &link, std::optional<Arriving> &arriving, const CUpLoadRequestExPdu &request);
    void on(Link &link, std::optional<Arriving> &arriving, const CUploadSendData &block);
    void on(Link &link, std::optional<Arriving> &arriving, const CUploadEndRequest &request);

    Reception &reception;
    std::size_t stored = 0;
};

}
