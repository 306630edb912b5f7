#include "app/chat/screen/ChatRows.h"

#include "app/common/DateTexts.h"

namespace {

constexpr double labelDistance = 60'000;

}

QString ChatRows::Row::label() const { return dates::formattedTimeFromTimeInterval(time); }

int ChatRows::find(const CPMessagePtr &message) const
{
    if (!shown.contains(message.get()))
        return -1;
    // What changes is mostly near the end.
    int row = size() - 1;
    while (!rows[row].model || rows[row].model->message != message)
        --row;
    return row;
}

QList<CPMessagePtr> ChatRows::messages() const
{
    QList<CPMessagePtr> all;
    for (const Row &row : rows)
        if (row.model)
            all << row.model->message;
    return all;
}

QList<ChatRows::Row> ChatRows::formatMessages(const QList<MessageModelPtr> &models)
{
    QList<Row> made;
    for (const MessageModelPtr &model : models) {
        if (shown.contains(model->message.get()))
            continue;
        shown << model->message.get();
        const qint64 time = model->message->timestamp();
        if (!chatTagDate || std::abs(double(time) - double(*chatTagDate)) > labelDistance) {
            made << Row{.time = time};
            chatTagDate = time;
        }
        made << Row{model, time};
    }
    return made;
}

ChatRows::Range ChatRows::append(const QList<MessageModelPtr> &models)
{
    const int first = size();
    rows << formatMessages(models);
    return {first, size() - first};
}

ChatRows::Range ChatRows::prepend(const QList<MessageModelPtr> &models)
{
    chatTagDate.reset();
    const QList<Row> older = formatMessages(models);
    rows = older + rows;
    if (!rows.isEmpty())
        chatTagDate = rows.last().time;
    return {0, int(older.size())};
}

ChatRows::Range ChatRows::removeRepeatedLabel(int row)
{
    if (row == 0 || row == size())
        return {};
    int above = row - 1;
    while (rows[above].model)
        --above;
    if (rows[above].label() != rows[row].label())
        return {};
    rows.remove(row);
    return {row, 1};
}

ChatRows::Range ChatRows::remove(const CPMessagePtr &message)
{
    const int row = find(message);
    if (row < 0)
        return {};
    const bool wasLast = row == size() - 1;
    const bool isAlone = !rows[row - 1].model && (wasLast || !rows[row + 1].model);
    const Range gone = isAlone ? Range{row - 1, 2} : Range{row, 1};
    rows.remove(gone.first, gone.count);
    shown.remove(message.get());
    // The next message cannot count on a label that has gone.
    if (wasLast && isAlone)
        chatTagDate.reset();
    return gone;
}
