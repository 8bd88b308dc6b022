#pragma once

#include <string>

namespace StandIn {

/// A text that nobody can guess, for who proves something with it.
std::string NewSecret();
/// All that is kept of one.
std::string HashOfSecret(std::string_view secret);

}
