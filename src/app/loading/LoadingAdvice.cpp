/*
 * Chooses the ID of the advice text for a loading screen. Tutorials and training have one fixed
 * text each, while village and battle texts are a prefix plus a number. The counters and the flags
 * for alternating are kept in the profile's settings and saved whenever they change, so the order
 * continues at the next start.
 */
#include "app/loading/LoadingAdvice.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "core/utils/RandomUtils.h"

using BX::Core::RandomUtils;
using ViewType = LoadingScreen::ViewType;

DESCRIBE(LoadingAdvice::BattleAdviceArenaSettings, ArenaType, CombinedArenaTypes, MaxAdviceNumber)
DESCRIBE(LoadingAdvice, m_maxLoadingVillageAdviceNumber, m_maxLoadingBattleGenericAdviceNumber, m_battleAdviceSettings,
         m_loadingVillageAdviceLabel, m_loadingBattleAdviceLabel, m_loadingBattleGenericAdviceLabel)

std::string LoadingAdvice::Next(ViewType screen, ArenaType arena) const {
    switch (screen) {
    case ViewType::Village: return NextInVillage();
    case ViewType::Battle: return NextInBattle(arena);
    case ViewType::Training: return "loading_training_battle_advice";
    case ViewType::TutorialFirstBattle: return "loading_tutorial_first_battle_advice";
    case ViewType::TutorialSecondBattle: return "loading_tutorial_second_battle_advice";
    case ViewType::TutorialLindisfarneBattle: return "loading_tutorial_lindisfarne_battle_advice";
    case ViewType::TutorialVillageFirstEntrance: return "loading_tutorial_village_first_entrance_advice";
    case ViewType::TutorialTrollheimBattle: return "loading_tutorial_trollheim_battle_advice";
    default: return "";
    }
}

/// Returns the counter and advances it to the next piece of advice. After the last one, it starts again at the first.
static int32_t AdvanceCounter(int32_t& counter, int32_t last) {
    // The stored counter may exceed the last number if there are fewer texts than before. With 25
    // as the last, 24 returns 24 and stores 25, 25 returns 25 and stores 0, and a stored 30 is
    // treated like 25.
    const int32_t number = std::min(counter, last);
    counter = number == last ? 0 : number + 1;
    Profile::Instance().SaveMiscSettings();
    return number;
}

std::string LoadingAdvice::NextInVillage() const {
    const int32_t last = m_maxLoadingVillageAdviceNumber;
    // Without an account, the number is random and the profile remains unchanged.
    const bool hasAccount = Profile::Instance().AuthenticationSettings.PlayerID > 0; // not at the first start
    return m_loadingVillageAdviceLabel +
           base::ToText(hasAccount
                            ? AdvanceCounter(Profile::Instance().MiscSettings.CurrentLoadingVillageAdviceNumber, last)
                            : RandomUtils::GetRandomNumber(0, last + 1));
}

std::string LoadingAdvice::NextInBattle(ArenaType arena) const {
    auto& settings = Profile::Instance().MiscSettings;
    const auto* advice = FindSettings(arena);
    bool& wasGeneric = settings.LastLoadingBattleAdviceWasGeneric.GetOrAdd(arena);
    // Advice for the arena follows only after generic advice, so the flag alternates: false gives
    // generic and becomes true, true gives arena advice and becomes false. An arena without
    // settings or texts gets generic advice each time.
    const bool isForArena = wasGeneric && advice && advice->MaxAdviceNumber > 0;
    wasGeneric = !isForArena;
    if (!isForArena)
        return m_loadingBattleGenericAdviceLabel +
               base::ToText(AdvanceCounter(settings.CurrentLoadingBattleGenericAdviceNumber,
                                           m_maxLoadingBattleGenericAdviceNumber));
    // The generic branch saves the flag through AdvanceCounter. This branch moves no counter, so
    // it has to save by itself.
    Profile::Instance().SaveMiscSettings();
    return PickRandomAdvice(*advice);
}

// Needs an arena with at least one text, which NextInBattle checks, so the list to pick from isn't
// empty. All texts go into one list: with 3 texts here and 2 from a combined arena, there are 5
// candidates, numbered 0 to 2 and 0 to 1.
std::string LoadingAdvice::PickRandomAdvice(const BattleAdviceArenaSettings& arena) const {
    BXList<std::string> textIds;
    const auto add = [&](const BattleAdviceArenaSettings& settings) {
        for (int32_t i = 0; i < settings.MaxAdviceNumber; i++)
            textIds.Add(m_loadingBattleAdviceLabel + base::ToLower(base::EnumText(settings.ArenaType)) + "_" +
                        base::ToText(i));
    };
    add(arena);
    // Goes only one level deep: the combined arenas of a combined arena are ignored, so arenas may
    // refer to each other. Those without settings are skipped.
    for (const ArenaType combined : arena.CombinedArenaTypes)
        if (const auto* other = FindSettings(combined)) add(*other);
    return RandomUtils::GetRandomElement(textIds);
}

// Returns null if the arena has no settings. The pointer refers to an element of the member list,
// so it must not outlive a change to that list.
const LoadingAdvice::BattleAdviceArenaSettings* LoadingAdvice::FindSettings(ArenaType arena) const {
    return m_battleAdviceSettings.Find([&](const auto& settings) { return settings.ArenaType == arena; });
}
