#include "messaging/message/BodyForm.h"

#include <QJsonDocument>

#include <array>
#include <cmath>

namespace {

// In the order of CPMessageBodyType.
const QStringList kindNames{"txt", "img", "video", "loc", "audio", "file", "cmd"};

// A field's key in each form, in the order of BodyForm; null where it is no part of the form.
using Keys = std::array<const char *, 3>;

// Tells each field of a body once, with its keys. The same telling writes a body and reads it.
// A null text is never written; an empty one is, unless the field says otherwise.
class Fields
{
public:
    Fields(BodyForm form, bool reading, QJsonObject &object) : form(form), reading(reading), object(object) {}

    void operator()(CPTextMessageBody &body)
    {
        field({"text", "msg", "msg"}, body.text);
        if (reading)
            body = CPTextMessageBody(body.text);
    }

    void operator()(CPImageMessageBody &body)
    {
        CPChatImage &small = body.thumbnailImage;
        download(body);
        size({"size", "size", "size"}, body.size);
        field({"thumbUrl", "thumb", "thumb"}, small.remotePath);
        field({"thumbFilename", nullptr, "thumbnail_displayname"}, small.displayName);
        field({"thumbLocalPath", nullptr, "thumbnail_local"}, small.localPath);
        field({"thumbFileLength", nullptr, "thumbnail_file_length"}, small.fileLength);
        secret({"thumbSecret", "thumb_secret"}, small.secretKey);
        size({"thumbSize", nullptr, "thumbnail_size"}, small.size, {"thumbWidth", nullptr, "thumbnail_size_width"},
             {"thumbHeight", nullptr, "thumbnail_size_height"});
        status({"thumbnailDownloadStatus"}, small);
    }

    void operator()(CPVideoMessageBody &body)
    {
        CPChatImage &cover = body.thumbnailImage;
        download(body);
        size({"size", "size", "size"}, body.size);
        field({"duration", "length", "length"}, body.duration);
        sentUnlessEmpty({"thumbUrl", "thumb"}, cover.remotePath);
        field({"thumbLocalPath"}, cover.localPath);
        sentUnlessEmpty({"thumbSecret", "thumb_secret"}, cover.secretKey);
        status({"thumbnailDownloadStatus"}, cover);
    }

    void operator()(CPLocationMessageBody &body)
    {
        field({"address", "addr", "addr"}, body.address);
        field({"latitude", "lat", "lat"}, body.latitude);
        field({"longitude", "lng", "lng"}, body.longitude);
    }

    void operator()(CPVoiceMessageBody &body)
    {
        download(body);
        field({"duration", "length", "length"}, body.duration);
    }

    void operator()(CPChatFile &body)
    {
        field({"url", "url", "url"}, body.remotePath);
        field({"filename", "filename", "filename"}, body.displayName);
        field({"localPath", nullptr, "local"}, body.localPath);
        field({"length", "file_length", "file_length"}, body.fileLength);
        secret({"secret", "secret"}, body.secretKey);
    }

    void operator()(CPCommandMessageBody &body)
    {
        if (reading || form != BodyForm::Stored || !body.action.isEmpty())
            field({"action", "action", "action"}, body.action);
        if (reading || !body.params.isEmpty())
            field({nullptr, "param", "param"}, body.params);
    }

private:
    // A file whose download the store remembers.
    void download(CPChatFile &file)
    {
        (*this)(file);
        status({"attachmentDownloadStatus"}, file);
    }

    template <typename T>
    void field(const Keys &keys, T &value)
    {
        const QLatin1String name(keys[int(form)]);
        if (name.isNull())
            return;
        if (reading)
            read(object.value(name), value);
        else
            write(name, value);
    }

    // Peers take one that is given at its word.
    void sentUnlessEmpty(const Keys &keys, QString &value)
    {
        if (reading || form != BodyForm::Wire || !value.isEmpty())
            field(keys, value);
    }

    // One that is missing reads as empty.
    void secret(const Keys &keys, QString &value)
    {
        if (reading)
            value = "";
        sentUnlessEmpty(keys, value);
    }

    void status(const Keys &keys, CPChatFile &file)
    {
        auto number = qint64(file.attachmentDownloadStatus);
        field(keys, number);
        file.attachmentDownloadStatus = CPAttachmentDownloadStatus(std::clamp<qint64>(number, 0, 3));
    }

    void size(const Keys &keys, QSizeF &value, const Keys &width = {"width", "width", "width"},
              const Keys &height = {"height", "height", "height"})
    {
        QJsonObject sides;
        if (reading)
            field(keys, sides);
        Fields inner(form, reading, sides);
        inner.field(width, value.rwidth());
        inner.field(height, value.rheight());
        if (!reading)
            field(keys, sides);
    }

    template <typename T>
    void write(QLatin1String name, const T &value)
    {
        object.insert(name, value);
    }
    void write(QLatin1String name, const QString &value)
    {
        if (!value.isNull())
            object.insert(name, value);
    }

    // A text of digits may come as a number, and a number as a text.
    static void read(const QJsonValue &found, QString &value)
    {
        value = found.isDouble() ? found.toVariant().toString() : found.toString(value);
    }
    static void read(const QJsonValue &found, double &value)
    {
        if (const double number = found.toDouble(found.toString().toDouble()); std::isfinite(number))
            value = number;
    }
    static void read(const QJsonValue &found, qint64 &value)
    {
        double number = 0;
        read(found, number);
        value = qint64(std::clamp(number, -9e15, 9e15));
    }
    static void read(const QJsonValue &found, QJsonObject &value) { value = found.toObject(value); }
    static void read(const QJsonValue &found, QJsonArray &value) { value = found.toArray(value); }

    const BodyForm form;
    const bool reading;
    QJsonObject &object;
};

}

QJsonObject fieldsOf(const CPMessageBody &body, BodyForm form)
{
    QJsonObject fields;
    CPMessageBody copy = body;
    std::visit(Fields(form, false, fields), copy);
    if (form != BodyForm::Stored)
        fields.insert("type", messageBodyTypeToString(messageBodyType(body)));
    return fields;
}

CPMessageBody bodyFromFields(const QJsonObject &fields, CPMessageBodyType kind, BodyForm form)
{
    static const CPMessageBody kinds[] = {CPTextMessageBody(),     CPImageMessageBody(), CPVideoMessageBody(),
                                          CPLocationMessageBody(), CPVoiceMessageBody(), CPFileMessageBody(),
                                          CPCommandMessageBody()};
    CPMessageBody body = kinds[int(kind) - 1];
    QJsonObject source = fields;
    std::visit(Fields(form, true, source), body);
    return body;
}

QString messageBodyTypeToString(CPMessageBodyType kind) { return kindNames.value(int(kind) - 1, ""); }

std::optional<CPMessageBodyType> messageBodyTypeFromString(const QString &name)
{
    const qsizetype found = kindNames.indexOf(name);
    return found < 0 ? std::nullopt : std::optional(CPMessageBodyType(found + 1));
}

QString compactJson(const QJsonObject &object)
{
    return QString::fromUtf8(QJsonDocument(object).toJson(QJsonDocument::Compact));
}
