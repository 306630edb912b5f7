#include "tests/classroom/ui/facade/Party.h"

#include <QRegularExpression>

#include <sys/socket.h>

namespace {

QString joined(const auto &...values) { return QStringList{QVariant::fromValue(values).toString()...}.join('/'); }

QString textOf(const QVariant &value)
{
    return value.metaType().flags() & QMetaType::IsEnumeration ? QString::number(value.toInt()) : value.toString();
}

template <class Record>
void describe(auto text)
{
    QMetaType::registerConverter<Record, QString>(text);
    QMetaType::registerConverter<QList<Record>, QString>([](const QList<Record> &records) {
        QStringList texts;
        for (const Record &record : records)
            texts << joined(record);
        return '[' + texts.join(',') + ']';
    });
}

bool describeRecords()
{
    describe<BKUserInfo>(
        [](const BKUserInfo &it) { return joined(it.userID, it.userName, it.role, QString::number(it.status, 16)); });
    describe<BKChatMessage>([](const BKChatMessage &it) { return it.text().isNull() ? "null" : it.text(); });
    describe<BKDocumentPtr>([](const BKDocumentPtr &it) { return joined(it->docName, it->ownerID, it->pages.size()); });
    describe<BKDocPagePtr>([](const BKDocPagePtr &it) { return joined(it->pageID, it->pageWidth, it->pageHeight); });
    describe<BKAnnoPtr>([](const BKAnnoPtr &it) { return it ? joined(int(it->type())) : "null"; });
    describe<BKVideoFrame>(
        [](const BKVideoFrame &it) { return joined(media::PictureView(it).width, media::PictureView(it).height); });
    describe<BKAnswer>([](const BKAnswer &it) { return joined(it.answerContent, it.ownerName); });
    describe<BKQuestion>([](const BKQuestion &it) {
        return joined(it.questionID, it.questionContent, it.ownerName, it.isPublished, it.answers);
    });
    describe<BKInvestigationOption>(
        [](const BKInvestigationOption &it) { return joined(it.content, it.totalSumOfUsers); });
    describe<BKInvestigationQuestion>(
        [](const BKInvestigationQuestion &it) { return joined(it.content, int(it.questionType), it.options); });
    describe<BKInvestigation>(
        [](const BKInvestigation &it) { return joined(it.ID, it.theme, it.isForce, it.questions); });
    describe<BKCardAnswerInfo>([](const BKCardAnswerInfo &it) { return joined(it.choosedNum, it.isRigth); });
    describe<BKLodItem>([](const BKLodItem &it) {
        return joined(it.type, it.lodID, it.lodName, it.playtimes, it.totalTime, it.currentime);
    });
    describe<BKHongbaoInfo>([](const BKHongbaoInfo &it) {
        return joined(it.hongbaoID, it.userName, it.moneySum, it.leftMoney, it.toUser, it.comment);
    });
    describe<BKGrabInfo>([](const BKGrabInfo &it) { return joined(it.llUserID, it.username, it.money); });
    describe<BKUserGrabInfo>([](const BKUserGrabInfo &it) { return joined(it.hongbaoID, it.userName, it.money); });
    describe<QMap<QString, QString>>(
        [](const QMap<QString, QString> &it) { return it.keys().join(',') + '=' + it.values().join(','); });
    return QMetaType::registerConverter<QList<qint32>, QString>(
        [](const QList<qint32> &it) { return joined(it.value(0), it.value(1)); });
}

}

Party::Party(int line) : line(line)
{
    [[maybe_unused]] static const bool described = describeRecords();
    for (QObject *delegate : std::initializer_list<QObject *>{&room, &chat, &documents, &audio, &video, &share,
                                                              &questions, &votes, &playback, &packets}) {
        const QMetaObject *kind = delegate->metaObject();
        for (int index = kind->methodOffset(); index < kind->methodCount(); ++index) {
            QMetaObject::connect(delegate, index, this, QObject::staticMetaObject.methodCount() + int(watched.size()));
            watched << kind->method(index);
        }
    }
    view.resize(400, 300);
    attach();
}

// Every signal is connected to a slot of its own, beyond those that QObject has.
int Party::qt_metacall(QMetaObject::Call call, int id, void **values)
{
    id = QObject::qt_metacall(call, id, values);
    if (id < 0 || call != QMetaObject::InvokeMetaMethod)
        return id;
    QString text = watched[id].name();
    for (int index = 0; index < watched[id].parameterCount(); ++index)
        if (!watched[id].parameterTypeName(index).endsWith('&'))
            text += ' ' + textOf(QVariant(watched[id].parameterMetaType(index), values[index + 1]));
    note(text);
    return -1;
}

void Party::note(const QString &text)
{
    heard << text;
    if (whenHeard)
        std::function{whenHeard}(text);
}

void Party::attach()
{
    manager.setDocumentView(&view);
    manager.setBroadcastDelegate(&room);
    manager.setChatDelegate(&chat);
    manager.setDocumentDelegate(&documents);
    manager.setAudioDelegate(&audio);
    manager.setVideoDelegate(&video);
    manager.setDesktopShareDelegate(&share);
    manager.setQaDelegate(&questions);
    manager.setInvestigationDelegate(&votes);
    manager.setLodDelegate(&playback);
    manager.setHongbaoDelegate(&packets);
}

Party::Result Party::joins()
{
    if (!(launchCode.isEmpty() ? manager.connectBroadcastWithConnectInfo(info)
                               : manager.connectBroadcastWithLaunchCode(launchCode)))
        return testing::AssertionFailure() << "refused";
    if (const Result launched = hears("didReceiveBroadcastConnectResult 0"); !launched || !manager.join())
        return testing::AssertionFailure() << "not launched: " << launched.message();
    const QString own = QString::number(*info.customUserID);
    QStringList wanted{"didReceiveBroadcastJoinResult 0 " + own + " *", "didReceiveOtherUser " + own + "/*"};
    for (const QString module : {"Chat", "Doc", "Audio", "Video", "DesktopShare", "Qa", "Investigation"})
        wanted << "didReceive" + module + "ModuleInitResult true";
    return hears(wanted);
}

QStringList Party::lines(const QString &wanted) const
{
    const QString pattern = QRegularExpression::escape(wanted).replace("\\*", ".*");
    return heard.filter(QRegularExpression(QRegularExpression::anchoredPattern(pattern),
                                           QRegularExpression::DotMatchesEverythingOption));
}

Party::Result Party::hears(const QStringList &wanted)
{
    for (const QString &one : wanted) {
        if (!waitFor([&] { return !lines(one).isEmpty(); })) {
            heard.removeIf([](const QString &text) { return text.contains("Settings") || text.contains("Wave"); });
            heard.removeDuplicates();
            return testing::AssertionFailure()
                << "not " << qPrintable(one) << " but only\n    " << qPrintable(heard.join("\n    "));
        }
        heard.removeOne(lines(one).first());
    }
    return testing::AssertionSuccess();
}

// An empty packet would read as the end of the line.
void Party::say(const QString &text) const
{
    const QByteArray packet = '>' + text.toUtf8();
    send(line, packet.data(), std::size_t(packet.size()), MSG_NOSIGNAL);
}

std::optional<QString> Party::listen() const
{
    char packet[4096];
    std::optional<ssize_t> length;
    const auto hasCome = [&] {
        if (const ssize_t read = length ? *length : recv(line, packet, sizeof packet, MSG_DONTWAIT);
            read >= 0 || errno != EAGAIN)
            length = read;
        return length.has_value();
    };
    while (!waitFor(hasCome)) { // the other may need long, and his end closes the line
    }
    return *length > 0 ? std::optional(QString::fromUtf8(packet + 1, *length - 1)) : std::nullopt;
}

bool Party::meet() const
{
    say("");
    return listen().has_value();
}
