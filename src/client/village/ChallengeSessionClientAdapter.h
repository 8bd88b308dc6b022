#pragma once

#include "app/texts/StringExt.h"
#include "village/challenges/ChallengeSessionAdapter.h"

/// The parts of the player's village that the challenges need.
class ChallengeSessionClientAdapter : public ChallengeSessionAdapter {
public:
    using ChallengeSessionAdapter::ChallengeSessionAdapter;
    std::string Translate(const std::string& textID) const override {
        return BX::Core::Engine::StringExt::Translate(textID);
    }
};
