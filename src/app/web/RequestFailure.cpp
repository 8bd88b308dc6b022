/*
 * Tells expected request failures from other errors by the type of the exception, and builds the
 * exception for rejected requests.
 */
#include "app/web/RequestFailure.h"

#include "app/web/ConnectionException.h"
#include "base/Cancellation.h"
#include "base/Format.h"
#include "net/core/NetExceptions.h"

namespace ZR_Client {

using namespace BX::Network;

// The base class is initialised before the members, so the code is read before the response is
// moved.
ResponseCodeException::ResponseCodeException(base::HttpResponse response)
    : Exception(base::Format("ResponseCode = {0}", response.Code)), Response(std::move(response)) {}

template <class... Kinds> static bool IsOneOf(const std::exception_ptr& error) {
    // Stops at the first type that matches.
    return (base::ErrorAs<Kinds>(error) || ...);
}

bool IsRequestFailure(const std::exception_ptr& error) {
    return IsOneOf<base::OperationCanceledException, ConnectionException, ResponseCodeException,
                   CommandRequestException, NetMessageTransferException, NetLifetimeException, NetworkConnectException>(
        error);
}

}
