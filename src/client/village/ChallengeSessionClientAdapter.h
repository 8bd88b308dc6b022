#pragma once

#include "app/texts/StringExt.h"
#include "village/challenges/ChallengeSessionAdapter.h"

/// Gives challenges access to the player's village, and to texts in the player's language.
class ChallengeSessionClientAdapter : public ChallengeSessionAdapter {
public:
    using ChallengeSessionAdapter::ChallengeSessionAdapter;
    std::string Translate(const std::string& textID) const override {
        return BX::Core::Engine::StringExt::Translate(textID);
    }
};
