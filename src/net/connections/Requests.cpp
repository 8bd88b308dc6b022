/*
 * Turns a NetMessageTransferException into a CommandRequestException that keeps it as the cause,
 * and rethrows other errors unchanged; the text version catches that result, so both report the
 * same error.
 */
#include "net/connections/Requests.h"

#include "net/core/NetExceptions.h"

namespace BX::Network {

void ICmdRequestDescExtensions::ThrowRequestFailure() {
    const std::exception_ptr error = std::current_exception();
    if (base::ErrorAs<NetMessageTransferException>(error)) throw CommandRequestException("Failed to request.", error);
    throw;
}

std::string ICmdRequestDescExtensions::RequestFailureText() {
    try {
        ThrowRequestFailure();
    } catch (...) {
        return base::ErrorText(std::current_exception());
    }
}

}
