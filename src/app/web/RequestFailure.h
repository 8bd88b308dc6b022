#pragma once

#include "base/Errors.h"
#include "base/HttpMessage.h"

namespace ZR_Client {

/// The web service understood the question and says no.
class ResponseCodeException : public base::Exception {
public:
    explicit ResponseCodeException(base::HttpResponse response);
    const base::HttpResponse Response;
    int64_t ResponseCode() const { return Response.Code; }
    std::string_view BodyText() const { return Response.Text(); }
};

/// A server has refused the question or can't be reached, or nobody waits for the answer any more. No fault of the
/// program: whoever has asked stays as he was.
bool IsRequestFailure(const std::exception_ptr& error);

}
