#pragma once

#include <string>

namespace GameServers {

/// Only this hash of a secret is stored.
std::string HashSecret(std::string_view secret);

}
