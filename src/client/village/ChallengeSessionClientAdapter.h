#pragma once

#include "app/texts/StringExt.h"
#include "village/contests/ChallengeSessionAdapter.h"

/// What the challenges need from the player's village.
class ChallengeSessionClientAdapter : public ChallengeSessionAdapter {
public:
    using ChallengeSessionAdapter::ChallengeSessionAdapter;
    std::string Translate(const std::string& textID) const override {
        return BX::Core::Engine::StringExt::Translate(textID);
    }
};
