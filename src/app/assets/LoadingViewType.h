#pragma once

#include "base/Enum.h"

/// The variants of the loading screen.
ENUM(LoadingViewType, int32_t, Village, Battle, Training, TutorialFirstBattle, TutorialSecondBattle,
     TutorialLindisfarneBattle, TutorialVillageFirstEntrance, TutorialTrollheimBattle = 8, TutorialNemetonBattle)

/// Returns Village or Battle.
constexpr LoadingViewType GroupOf(LoadingViewType type) {
    switch (type) {
    case LoadingViewType::Battle:
    case LoadingViewType::Training:
    case LoadingViewType::TutorialFirstBattle:
    case LoadingViewType::TutorialSecondBattle:
    case LoadingViewType::TutorialLindisfarneBattle:
    case LoadingViewType::TutorialTrollheimBattle: return LoadingViewType::Battle;
    default: return LoadingViewType::Village; // including TutorialNemetonBattle, which isn't used
    }
}
