#pragma once

#include <string>

/// For texts that leave this machine: "***" in place of the player's passwords and tokens, and of whatever a text calls
/// one ("token=...", "Authorization: Bearer ..."). Any thread, but only the main thread knows those of the profile.
std::string WithoutSecrets(std::string text);
