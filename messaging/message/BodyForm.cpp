#include "messaging/message/BodyForm.h"

namespace {

/// Tells each field of a body once, with its key in the store and its key on the wire (null: not part of that form).
/// The same telling writes a body and reads it.
class Fields
{
public:
    Fields(BodyForm form, bool reading, QJsonObject &object) : form(form), reading(reading), object(object) {}

    void operator()(CPTextMessageBody &body) { field("text", "msg", body.text); }

    void operator()(CPImageMessageBody &body)
    {
        file(body);
        status("attachmentDownloadStatus", body);
        thumbnail(body.thumbnailImage);
        size("size", "size", body.size, "width", "height");
        field("thumbFilename", nullptr, body.thumbnailImage.displayName);
        field("thumbFileLength", nullptr, body.thumbnailImage.fileLength);
        size("thumbSize", nullptr, body.thumbnailImage.size, "thumbWidth", "thumbHeight");
    }

    void operator()(CPVideoMessageBody &body)
    {
        file(body);
        status("attachmentDownloadStatus", body);
        thumbnail(body.thumbnailImage);
        size("size", "size", body.size, "width", "height");
        field("duration", "length", body.duration);
    }

    void operator()(CPLocationMessageBody &body)
    {
        field("address", "addr", body.address);
        field("latitude", "lat", body.latitude);
        field("longitude", "lng", body.longitude);
    }

    void operator()(CPVoiceMessageBody &body)
    {
        file(body);
        status("attachmentDownloadStatus", body);
        field("duration", "length", body.duration);
    }

    void operator()(CPFileMessageBody &body) { file(body); }

    void operator()(CPCommandMessageBody &body)
    {
        field("action", "action", body.action);
        if (reading || !body.params.isEmpty())
            field(nullptr, "param", body.params);
    }

private:
    void file(CPChatFile &file)
    {
        field("url", "url", file.remotePath);
        field("filename", "filename", file.displayName);
        field("localPath", nullptr, file.localPath);
        field("length", "file_length", file.fileLength);
        secret("secret", "secret", file.secretKey);
    }

    void thumbnail(CPChatImage &thumbnail)
    {
        secret("thumbUrl", "thumb", thumbnail.remotePath);
        field("thumbLocalPath", nullptr, thumbnail.localPath);
        secret("thumbSecret", "thumb_secret", thumbnail.secretKey);
        status("thumbnailDownloadStatus", thumbnail);
    }

    template <typename T>
    void field(const char *stored, const char *wire, T &value)
    {
        const char *key = form == BodyForm::Stored ? stored : wire;
        if (!key)
            return;
        const QLatin1String name(key);
        if (reading)
            read(object.value(name), value);
        else
            write(name, value);
    }

    /// An empty one is as good as none, and peers take a given one at its word.
    void secret(const char *stored, const char *wire, QString &value)
    {
        if (reading || !value.isEmpty())
            field(stored, wire, value);
    }

    void status(const char *stored, CPChatFile &file)
    {
        auto number = qint64(file.downloadStatus);
        field(stored, nullptr, number);
        file.downloadStatus = CPAttachmentDownloadStatus(std::clamp<qint64>(number, 0, 3));
    }

    void size(const char *stored, const char *wire, QSizeF &value, const char *width, const char *height)
    {
        QJsonObject sides;
        if (!reading)
            sides = {{width, value.width()}, {height, value.height()}};
        field(stored, wire, sides);
        if (reading)
            value = {sides.value(QLatin1String(width)).toDouble(), sides.value(QLatin1String(height)).toDouble()};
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

    static void read(const QJsonValue &found, QString &value) { value = found.toString(value); }
    static void read(const QJsonValue &found, double &value) { value = found.toDouble(value); }
    static void read(const QJsonValue &found, qint64 &value)
    {
        value = qint64(std::clamp(found.toDouble(double(value)), -9e15, 9e15));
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
