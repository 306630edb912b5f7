#pragma once

/// What the classroom engine's operations answer: 0 is success. Disconnect reasons are of the same numbers, and peers
/// know them.
enum UcError : int {
    UC_OK = 0,

    UC_ERROR_FAILURE = 10001,
    UC_ERROR_QUEUE_STOPPED = 10002, // the queue, socket, conference, room or session is gone
    UC_ERROR_ALREADY_INITIALIZED = 10003,
    UC_ERROR_NOT_IMPLEMENTED = 10004,
    UC_ERROR_NO_TARGET = 10005, // the object or the timer queue to act on is missing
    UC_ERROR_TOO_LONG = 10006,
    UC_ERROR_SYSTEM_CALL = 10006,
    UC_ERROR_NOT_SUPPORTED = 10006, // Open of an HTTP client
    UC_ERROR_EXCEPTION = 10007,
    UC_ERROR_INVALID_ARGUMENT = 10008,
    UC_ERROR_WRONG_STATE = 10009, // not connected, stopped, closed, or closed for invalid input
    UC_ERROR_PENDING = 10010,     // the answer comes later
    UC_ERROR_NOT_FOUND = 10011,
    UC_ERROR_ALREADY_EXISTS = 10012,
    UC_ERROR_INSUFFICIENT = 10013, // too few bytes or too little room; a sender waits for OnSend
    UC_ERROR_TIMED_OUT = 10014,
    UC_ERROR_NOT_AVAILABLE = 10015,
    UC_ERROR_NO_QUEUE = 10016,
    UC_ERROR_FILE_OPEN = 10017,
    UC_ERROR_BAD_RESPONSE = 10018, // an HTTP response that cannot be parsed

    UC_ERROR_NETWORK = 20001,        // a socket call or a negotiation failed, or the connection is lost
    UC_ERROR_RESOLVE_FAILED = 20002, // no address for the host name
    UC_ERROR_CONNECT_FAILED = 20004, // a connect that could not start, a silent peer, a handshake given up
    UC_ERROR_CONNECT_TIMEOUT = 20005,
    UC_ERROR_PROXY_REFUSED = 20007, // the proxy's 5xx answer, or credentials not given or refused
    UC_ERROR_PROXY_FAILED = 20008,
    UC_ERROR_NO_PORT = 20012,     // a UDP transport that has left its port
    UC_ERROR_HTTP_STATUS = 20014, // an HTTP status other than 200
    UC_ERROR_DATA_LOST = 20016,   // reliable UDP gave up waiting for a missing unit

    UC_ERROR_DECODE = 8228, // an exception while a unit was decoded
};
