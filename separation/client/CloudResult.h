#pragma once

#include <cstdint>
#include <string>

namespace swk::tarn {

// How one operation of the cloud client ended. Every operation returns one by value; none throws for a failed
// request.
struct CloudResult {
    // The values are part of the interface: they end up in logs and support requests.
    enum Kind : int32_t {
        Success = 0,
        // The service answered with a status outside 200 to 299; the message is its answer.
        HttpError = 1,
        Exception = 2,
        // No complete answer: no connection, a failed certificate check, a time-out, an unreadable upload.
        TransferFailed = 3,
        // The answer is not JSON, lacks a value of the expected type or is too long; the message is the
        // answer.
        UnexpectedAnswer = 4,
        NoInput = 5,
        EncodingFailed = 6,
        DecodingFailed = 7,
        NoConfiguration = 8,
        // There is no room for the answer, such as the file that a download should go to.
        NoTargetFile = 9,
        NoCredits = 11,
        // Stopped by the user, or refused since the client is busy.
        Stopped = 12,
        // The service sends on to an address that is not encrypted, or to no web address at all.
        UnsafeRedirect = 13,
        // The service gave up a separation.
        SeparationFailed = 14,
        // A request that must not be sent twice has left, but nobody knows whether the service got it.
        AnswerLost = 15,
    };

    bool isSuccess() const { return kind == Success; }
    // The service may do the same request later: the network failed, or the service has no time.
    bool isTemporary() const {
        return kind == TransferFailed ||
               (kind == HttpError && (status >= 500 || status == 408 || status == 429));
    }

    std::string message;
    int32_t kind = Success;
    // The HTTP status, or a fixed value that goes with the kind; 0 when a transfer ended without one.
    long status = 0;
};

} // namespace swk::tarn
