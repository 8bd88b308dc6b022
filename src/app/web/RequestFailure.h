#pragma once

#include "base/Errors.h"
#include "base/HttpMessage.h"

namespace ZR_Client {

/// Thrown if the web service has rejected a request.
class ResponseCodeException : public base::Exception {
public:
    explicit ResponseCodeException(base::HttpResponse response);
    const base::HttpResponse Response;
    int64_t ResponseCode() const { return Response.Code; }
    std::string_view BodyText() const { return Response.Text(); }
};

/// True if a server rejected the request or can't be reached, or if the request was cancelled. Such errors can happen
/// at any time and aren't bugs.
bool IsRequestFailure(const std::exception_ptr& error);

}
