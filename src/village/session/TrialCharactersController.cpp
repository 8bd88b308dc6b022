/*
 * Compares the promotions in the balance with the date and the player's heroes, and raises one
 * event with the heroes to add and remove. Tick does this at most once per CheckPeriod, and only
 * after the first tutorial package is completed. ProcessedTrialCharactersShares, kept by the
 * village controller, records which promotions have been handled, so that a period is handled once
 * and not at each check.
 */
#include "village/session/TrialCharactersController.h"

#include "base/Clock.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/session/Calendar.h"
#include "village/session/TutorialController.h"

using ZR_Core::Managers::BalanceManager;

void TrialCharactersController::Init(::VillageController& villageController, ::TutorialController& tutorialController) {
    m_villageController = &villageController;
    m_tutorialController = &tutorialController;
    // Keeps a check from an earlier session from delaying the first one in this session.
    m_lastCheckTime = {};
}

void TrialCharactersController::DeInit() {
    m_needAddTrialCharacters.Clear();
    m_needRemoveTrialCharacters.Clear();
    m_villageController = nullptr;
    m_tutorialController = nullptr;
}

void TrialCharactersController::Tick() {
    if (!m_tutorialController->IsPackageCompletedOrInProgress(TutorialController::FirstTutorialPackageID,
                                                              /*includeInProgress*/ false))
        return; // the player hasn't completed the first lessons yet
    const base::DateTime now = base::Clock::Device().UtcNow();
    if (IsRecent(m_lastCheckTime, std::chrono::seconds(CheckPeriod), now)) return;
    m_lastCheckTime = now;

    const auto& promotions = BalanceManager::Instance().TrialCharacters;
    for (const auto& promotion : promotions) Check(*promotion);
    // Check sees only promotions that are still in the balance, so trial heroes whose promotion is
    // gone are collected here.
    for (const auto& [id, character] : m_villageController->Arsenal().PremiumCharacters()) {
        const auto offersHero = [&](const auto& promotion) { return promotion->ID == character->TrialShareID(); };
        if (character->IsTrial() && !m_needRemoveTrialCharacters.Contains(id) && !promotions.Exists(offersHero))
            m_needRemoveTrialCharacters.Add(id);
    }
    if (m_needAddTrialCharacters.empty() && m_needRemoveTrialCharacters.empty()) return;
    EventNeedUpdateTrialCharacters.SafeInvoke(m_needAddTrialCharacters, m_needRemoveTrialCharacters);
    // Cleared only after the event, because its handlers get references to these collections.
    m_needAddTrialCharacters.Clear();
    m_needRemoveTrialCharacters.Clear();
}

void TrialCharactersController::Check(const TrialCharactersShareDesc& promotion) {
    const Arsenal& arsenal = m_villageController->Arsenal();
    BXList<int32_t>& processed = m_villageController->ProcessedTrialCharactersShares;
    const base::DateTime now = base::Clock::Device().UtcNow();
    const auto period = GetRepeatedPeriod({promotion.StartDate, promotion.EndDate}, promotion.RepeatDays, now);
    if (now < period.Start || now >= period.Finish) {
        // Succeeds only at the first check outside the period, so the heroes are collected once.
        // It also lets the promotion be offered again when it repeats.
        if (!processed.Remove(promotion.ID)) return;
        for (const auto& [id, character] : arsenal.Characters())
            if (character->TrialShareID() == promotion.ID) m_needRemoveTrialCharacters.Add(id);
    } else if (!processed.Contains(promotion.ID)) {
        // Marked even if the player has all the heroes and nothing is added, so this period isn't
        // examined again.
        processed.Add(promotion.ID);
        const auto missing =
            promotion.PremiumCharactersSettings.FindAll([&](const TrialCharacterSettingsDesc& settings) {
                return !arsenal.HasCharacterOfType(ToCharacterType(settings.PremiumCharacterType));
            });
        if (!missing.empty()) m_needAddTrialCharacters.Add(promotion.ID, missing);
    }
}
