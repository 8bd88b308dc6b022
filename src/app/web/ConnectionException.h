#pragma once

#include "base/Errors.h"

namespace ZR_Client {

/// Thrown if the connection to a server was lost.
BASE_EXCEPTION(ConnectionException, base::Exception, "The connection was lost.")

}
