#pragma once

#include <string>

/// A text as it may leave us: "***" in place of the player's passwords and tokens, and of whatever a text calls
/// one ("token=...", "?code=...", "Authorization: Bearer ..."). Any thread.
std::string WithoutSecrets(std::string text);
/// Takes note of those that the profile has now. Main thread only, every now and then.
void RememberSecrets();
/// Takes note of one more, for the rest of the run. Any thread.
void RememberSecret(const std::string& secret);
