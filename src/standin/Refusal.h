#pragma once

#include "base/Errors.h"

namespace StandIn {

/// How a question to the web service ends.
enum Status : int64_t {
    Done = 200,
    Created = 201,
    Accepted = 202,
    BadRequest = 400,
    Unauthorized = 401,
    Forbidden = 403,
    NotFound = 404,
    Unprocessable = 422, // what is asked for can't be done as things are
    TooMany = 429        // nobody plays so fast
};

/// Thrown by rules when they don't allow what a player asks for. The reason is for his client.
class Refusal : public base::Exception {
public:
    explicit Refusal(Status code, std::string reason = {}) : Exception(std::move(reason)), Code(code) {}
    const Status Code;
};

}
