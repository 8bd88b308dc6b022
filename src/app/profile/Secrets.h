#pragma once

#include <string>

/// Returns a text that is safe to send or log: replaces the player's passwords and tokens with "***", and also
/// everything that looks like one ("token=...", "?code=...", "Authorization: Bearer ..."). Thread-safe.
std::string WithoutSecrets(std::string text);
/// Adds the profile's current secrets to the list of known ones. Must be called regularly on the main thread.
void RememberSecrets();
/// Adds a secret to the list until the program ends. Thread-safe.
void RememberSecret(const std::string& secret);
