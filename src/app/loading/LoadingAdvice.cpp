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

std::string LoadingAdvice::Next(ViewType level, ArenaType arena) const {
    switch (level) {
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
    const int32_t number = std::min(counter, last);
    counter = number == last ? 0 : number + 1;
    Profile::Instance().SaveMiscSettings();
    return number;
}

std::string LoadingAdvice::NextInVillage() const {
    const int32_t last = m_maxLoadingVillageAdviceNumber;
    const bool isKnown = Profile::Instance().AuthenticationSettings.PlayerID > 0; // otherwise this is the first start
    return m_loadingVillageAdviceLabel +
           base::ToText(isKnown
                            ? AdvanceCounter(Profile::Instance().MiscSettings.CurrentLoadingVillageAdviceNumber, last)
                            : RandomUtils::GetRandomNumber(0, last + 1));
}

std::string LoadingAdvice::NextInBattle(ArenaType arena) const {
    auto& settings = Profile::Instance().MiscSettings;
    const auto* advice = Find(arena);
    bool& wasGeneric = settings.LastLoadingBattleAdviceWasGeneric.GetOrAdd(arena);
    const bool isOwn = wasGeneric && advice && advice->MaxAdviceNumber > 0;
    wasGeneric = !isOwn;
    if (!isOwn)
        return m_loadingBattleGenericAdviceLabel +
               base::ToText(AdvanceCounter(settings.CurrentLoadingBattleGenericAdviceNumber,
                                           m_maxLoadingBattleGenericAdviceNumber));
    Profile::Instance().SaveMiscSettings();
    return AnyFor(*advice);
}

std::string LoadingAdvice::AnyFor(const BattleAdviceArenaSettings& arena) const {
    BXList<std::string> all;
    const auto add = [&](const BattleAdviceArenaSettings& settings) {
        for (int32_t i = 0; i < settings.MaxAdviceNumber; i++)
            all.Add(m_loadingBattleAdviceLabel + base::ToLower(base::EnumText(settings.ArenaType)) + "_" +
                    base::ToText(i));
    };
    add(arena);
    for (const ArenaType combined : arena.CombinedArenaTypes)
        if (const auto* other = Find(combined)) add(*other);
    return RandomUtils::GetRandomElement(all);
}

const LoadingAdvice::BattleAdviceArenaSettings* LoadingAdvice::Find(ArenaType arena) const {
    return m_battleAdviceSettings.Find([&](const auto& settings) { return settings.ArenaType == arena; });
}
