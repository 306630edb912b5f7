#pragma once

#include "classroom/room/documents/DocumentList.h"
#include "classroom/room/documents/docPayloads.h"
#include "service/classroom/Keeper.h"

namespace service::classroom {

/// Hands out file handles, and keeps the documents, the page that is shown and what is drawn.
class DocumentKeeper final : public Keeper
{
public:
    using Keeper::Keeper;

    void welcome(const Peer &peer) override;
    bool admit(const Peer &peer, std::uint32_t destination, std::string_view payload) override;

private:
    using Command = DocCommandPdu;

    static RtAnno asFarAsItIs(RtAnno anno);
    void on(const Peer &peer, const Command &received);

    DocumentList documents;
};

}
