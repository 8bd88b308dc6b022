#pragma once

#include "game/data/records/CharacterRecords.h"

/// A hero who begins, in what he wears who waits in a great hall of this level. `newId` numbers him and his items, as
/// the host's database does.
CharacterInfoDesc MakeNewHero(CharacterType type, int32_t hallLevel, const std::function<int32_t()>& newId);
