#pragma once

#include "base/Errors.h"

namespace ZR_Client {

/// A server can't be reached any more.
BASE_EXCEPTION(ConnectionException, base::Exception, "The connection was lost.")

}
