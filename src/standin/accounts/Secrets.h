#pragma once

#include <string>

namespace StandIn {

/// Only this hash of a secret is stored.
std::string HashOfSecret(std::string_view secret);

}
