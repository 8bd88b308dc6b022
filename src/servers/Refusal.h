#pragma once

#include "base/Errors.h"

namespace GameServers {

/// The HTTP status of a response from the web service.
enum Status : int64_t {
    Done = 200,
    Created = 201,
    Accepted = 202,
    BadRequest = 400,
    Unauthorized = 401,
    Forbidden = 403,
    NotFound = 404,
    Unprocessable = 422,  // not possible in the current state
    TooManyRequests = 429 // faster than anybody can play
};

/// Thrown when the rules don't allow what a player requests. The reason is sent to the client.
class Refusal : public base::Exception {
public:
    explicit Refusal(Status code, std::string reason = {}) : Exception(std::move(reason)), Code(code) {}
    const Status Code;
};

}
