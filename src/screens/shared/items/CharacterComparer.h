#pragma once

#include "game/data/records/CharacterRecords.h"

namespace ZR_Client::UI::Village {

/// Sorts the player's characters, the strongest first.
struct CharacterComparer {
    bool operator()(const base::Ref<ZR_Core::CharacterDesc>& a, const base::Ref<ZR_Core::CharacterDesc>& b) const {
        return std::pair(a->Metascore, a->Level()) > std::pair(b->Metascore, b->Level());
    }
};

}
