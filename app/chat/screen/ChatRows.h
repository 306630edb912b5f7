#pragma once

#include "app/chat/rows/MessageModel.h"

#include <QSet>

/// The rows of a chat from top to bottom: its messages, and a time label before each that is more than a minute away
/// from the label before. Every change tells which rows it made or took, for the list to follow.
class ChatRows
{
public:
    /// A message, or without one a label.
    struct Row {
        MessageModelPtr model = {};
        qint64 time = 0;

        QString label() const;
    };

    struct Range {
        int first = 0;
        int count = 0;
    };

    int size() const { return int(rows.size()); }
    const Row &operator[](int row) const { return rows[row]; }

    /// -1 when the message has no row.
    int find(const CPMessagePtr &message) const;
    QList<CPMessagePtr> messages() const;
    CPMessagePtr oldest() const { return rows.size() > 1 ? rows[1].model->message : nullptr; }

    /// Messages that have a row already are left out.
    Range append(const QList<MessageModelPtr> &models);
    Range prepend(const QList<MessageModelPtr> &models);

    /// After an older page: the label that was the first goes when the page's last one reads the same.
    Range removeRepeatedLabel(int row);

    /// A label goes with the last message under it.
    Range remove(const CPMessagePtr &message);
    void clear() { *this = {}; }

private:
    QList<Row> formatMessages(const QList<MessageModelPtr> &models);

    QList<Row> rows; // the first is a label
    QSet<const CPMessage *> shown;
    std::optional<qint64> chatTagDate;
};
