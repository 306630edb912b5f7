/*
 * Receives files in two ways and keeps the whole ones in `files`: as the body of a web post, or
 * over a link as a request, its data blocks and an end. Each link has its own `arriving`, which
 * the request fills, the blocks extend and the end moves into `files` or drops. Both ways add to
 * `stored` and check it against the same limit.
 */
#include "service/classroom/UploadNode.h"

#include "service/classroom/Classroom.h"

namespace service::classroom {

namespace {

constexpr std::size_t mostBytes = 512 << 20;

// The text between the first `before` and the next `after`; empty when either is missing.
std::string_view between(std::string_view text, std::string_view before, std::string_view after)
{
    const std::size_t start = text.find(before);
    const std::size_t end = start == text.npos ? start : text.find(after, start + before.size());
    return end == text.npos ? "" : text.substr(0, end).substr(start + before.size());
}

}

UploadNode::UploadNode(Reception &reception, WebPort &web) : reception(reception)
{
    // No web address: clients would look for the node on port 443.
    web.handlers["/nodes/pick"] = [this](const WebRequest &) {
        return WebAnswer{R"({"upload_url": "tcp://)" + port.address() + R"("})"};
    };
    web.handlers["/diagnosis"] = [this](const WebRequest &post) { return takeDiagnosis(post.body); };
}

// The file is the first part of a form. The answer is what the client then names to the web interface.
WebAnswer UploadNode::takeDiagnosis(std::string_view form)
{
    const std::string_view name = between(form, "filename=\"", "\"");
    // The form's first line is its boundary, so the part ends at a line break and that same text:
    // with "--x" as the first line, at "\r\n--x".
    const std::string_view bytes = between(form, "\r\n\r\n", "\r\n" + std::string(form.substr(0, form.find('\r'))));
    if (name.empty() || bytes.empty())
        return {.status = 400};
    if (stored + bytes.size() > mostBytes)
        return {.status = 507};
    stored += bytes.size();
    return {files.emplace_back(std::string(name), std::string(bytes)).name};
}

void UploadNode::accept(Link &link)
{
    // The lambda owns `arriving` and is mutable, so the state lasts from one message to the next,
    // and a link carries one upload at a time.
    link.received = [this, &link, arriving = std::optional<Arriving>()](CDataPackage &message) mutable {
        if (const CUpLoadPduBase request = CUpLoadPduBase::Decode(message); request && reception.admit(request))
            request.Dispatch<CUpLoadRequestExPdu, CUploadSendData, CUploadEndRequest>(
                [&](const auto &unit) { on(link, arriving, unit); });
    };
}

void UploadNode::on(Link &link, std::optional<Arriving> &arriving, const CUpLoadRequestExPdu &request)
{
    const bool fits = stored + request.fileSize <= mostBytes;
    const std::uint32_t result = fits ? reception.refusal(request.type) : NoRoom;
    // A new request drops an unfinished upload, even when it is refused itself.
    arriving.reset();
    if (result == UC_OK)
        arriving = {{request.fileName, {}}, request.fileSize};
    link.send(CUpLoadResponsePdu{result, request.fileName});
}

void UploadNode::on(Link &, std::optional<Arriving> &arriving, const CUploadSendData &block)
{
    if (!arriving)
        return;
    arriving->file.bytes += block.data.FlattenPackage();
    // With a size of 10 and 8 bytes here, a block of 4 makes 12: the upload is dropped, later
    // blocks are ignored and the end fails.
    if (arriving->file.bytes.size() > arriving->size)
        arriving.reset();
}

void UploadNode::on(Link &link, std::optional<Arriving> &arriving, const CUploadEndRequest &request)
{
    const bool isWhole = arriving && arriving->file.name == request.saveName && arriving->size == request.fileSize
        && arriving->file.bytes.size() == request.fileSize;
    const std::uint32_t result = isWhole ? reception.refusal(request.type) : std::uint32_t(UC_ERROR_FAILURE);
    if (result == UC_OK)
        stored += files.emplace_back(std::move(arriving->file)).bytes.size();
    arriving.reset();
    link.send(CUploadEndResponse{result, request.saveName});
}

}
