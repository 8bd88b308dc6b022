#pragma once

#include <string>

namespace StandIn {

/// All that is kept of a secret.
std::string HashOfSecret(std::string_view secret);

}
