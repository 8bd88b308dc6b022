#pragma once

#include "game/data/records/CharacterRecords.h"

/// A hero who begins, in what is usual for him. `newId` numbers him and his items, as the host's database does.
CharacterInfoDesc MakeNewHero(CharacterType type, const std::function<int32_t()>& newId);
