#pragma once

#include "classroom/base/ReferenceControl.h"
#include "classroom/conference/meeting/MeetingRecords.h"

/// Shared files travel as blocks under a file handle. It is good for as long as its session is held.
class IFileBlock
{
public:
    virtual int RequestAFHandle(std::uint32_t count) = 0;
    virtual int SendCacheData(std::uint32_t file, std::uint32_t block, std::string_view data) = 0;
    /// Lets a block of ours overtake the others, or asks for one of somebody else at once.
    virtual int SetFirstCacheData(std::uint32_t file, std::uint32_t block) = 0;
    virtual int CancelCacheData(std::uint32_t file) = 0;
    /// Priorities 0 and 1 are asked for at once; others one by one while the line is free, the file's first two before
    /// those near the last that was urgent. A block that is here is reported inside the call. Without `directData` it
    /// may come from a web server.
    virtual int RequestCacheData(std::uint32_t file, std::uint32_t block, std::uint32_t priority, bool directData) = 0;
    virtual int CancelRequestCacheData(std::uint32_t file) = 0;
    virtual int ResetFileHandleOwner(std::uint32_t file, bool owner) = 0;

protected:
    ~IFileBlock() = default;
};

class IFileBlockSink
{
public:
    virtual void OnAFHandle(std::uint32_t /*firstHandle*/, std::uint32_t /*count*/) {}
    virtual void OnSendCacheData(std::uint32_t file, std::uint32_t block, std::uint32_t result) = 0;
    virtual void OnRequestCacheData(std::uint32_t file, std::uint32_t block, std::string_view data) = 0;

protected:
    ~IFileBlockSink() = default;
};

/// What a module hears of its session, on the main thread. `flags` is the word with which the data was sent.
class IMeetingSessionSink : public IMeetingValuesSink
{
public:
    /// The result may carry CONF_RESULT_FAILOVER. `blocks` is null without a file sink.
    virtual void OnRegisterConfirm(std::uint32_t result, const MeetingResources &resources, IFileBlock *blocks) = 0;
    /// The session is of no more use. A rejoin brings a new one.
    virtual void OnUnRegister(std::uint32_t reason) = 0;
    virtual void OnUpdateResource(const MeetingResourceUpdates &) {}
    /// What was sent to a user or to the group, and what was sent to a channel.
    virtual void OnReceiveData(std::uint32_t /*flags*/, std::uint64_t /*sender*/, std::string_view /*data*/) {}
    virtual void OnReceiveAppData(std::uint32_t /*flags*/, std::uint64_t /*sender*/, std::uint32_t /*channel*/,
                                  std::string_view /*data*/)
    {
    }
    /// While a channel has no subscriber, what is sent to it is dropped.
    virtual void OnChannelSubscribe(bool /*noSubscriber*/, std::uint32_t /*channel*/) {}

protected:
    ~IMeetingSessionSink() = default;
};

/// One module's door to its session. It may be held beyond the session's end, and the meeting's, and then refuses
/// everything. The three ways to send data may be called on any thread, the rest on the main thread.
class IMeetingSession : public IReferenceControl, public IMeetingValues
{
public:
    /// The sinks must live until OnUnRegister or the meeting's end. The file sink may be null.
    virtual int Register(IMeetingSessionSink &sink, IFileBlockSink *fileSink) = 0;
    virtual int UpdateResource(const MeetingResourceUpdates &updates) = 0;

    /// `flags` is made of SendFlag. Media is refused with UC_ERROR_INSUFFICIENT beyond three packages in 5 ms.
    virtual int Unicast(std::uint64_t user, std::uint32_t flags, std::string_view data) = 0;
    virtual int SendData(std::uint32_t destination, std::uint32_t flags, std::string_view data, bool toSelfToo) = 0;
    /// To the session's root server, or else to the own server of the session.
    virtual int SendDataToGroup(bool toRoot, std::uint32_t flags, std::string_view data, bool toSelfToo) = 0;

    /// The own id in the session, and the global one of any such id.
    [[nodiscard]] virtual std::uint32_t GetUserID() const = 0;
    [[nodiscard]] virtual std::uint64_t GetGlobalUserID(std::uint32_t userId) const = 0;
};
