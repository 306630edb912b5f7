#pragma once

#include <QList>
#include <QString>

struct BKAnswer {
    QString answerID;
    qint64 ownerID = 0;
    QString ownerName;
    quint64 answerTime = 0;
    QString answerContent;
};

/// What somebody in the room has asked.
struct BKQuestion {
    QString questionID;
    QString questionContent;
    qint64 ownerID = 0;
    QString ownerName;
    quint64 questionTime = 0;
    QList<BKAnswer> answers;
    bool isPublished = false;
    bool isAssignedToPanelist = false;
    bool isNowReplyingByVoice = false;
    bool isRepliedByVoice = false;
    bool IsReplyByVoice = false; // it is going to be
};

/// What has just happened to a question.
enum class BKQaStatus {
    Added,
    Answered,
    Published,
    Withdrawn,
    PushedToPanelists,
    Assigned,
    ReplyByVoiceChanged,
    VoiceReplyChanged,
    ReplyingByText,
};
