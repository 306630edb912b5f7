#pragma once

#include <QByteArray>
#include <QJsonObject>

namespace service {

/// One answer as it goes out.
struct Response {
    int status = 200;
    QByteArray body;
    QByteArray type = "application/json";
    QByteArray range = {};   ///< which bytes of a file these are: "bytes 2048-4095/4096"
    QByteArray changed = {}; ///< when the file did: "Wed, 21 Oct 2015 07:28:00 GMT"
};

Response json(const QJsonObject &body, int status = 200);

/// What a path does instead of answering, so that a test sees a bad day.
struct Failure {
    enum class Kind { Answer, Cut, HangUp, Half, Silence, Slow };

    static Failure error(int number, const QString &message); ///< the envelope with an err_no of its own
    static Failure status(int status);                        ///< a bare HTTP status
    static Failure answer(const Response &response);          ///< any bytes at all
    static Failure answer(const QJsonObject &body);
    static Failure cut() { return {Kind::Cut}; }         ///< half an answer, then the connection breaks
    static Failure half() { return {Kind::Half}; }       ///< the same with half of the true answer
    static Failure hangUp() { return {Kind::HangUp}; }   ///< does what was asked, then breaks without a word
    static Failure silence() { return {Kind::Silence}; } ///< no answer, ever
    static Failure slow(int milliseconds) { return {Kind::Slow, {}, milliseconds}; } ///< the true answer, late

    Kind kind = Kind::Answer;
    Response response = {};
    int delay = 0;
};

}
