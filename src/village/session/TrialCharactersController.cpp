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
    m_lastCheckTime = {};
}

void TrialCharactersController::DeInit() {
    m_needAddTrialCharacters.Clear();
    m_needRemoveTrialCharacters.Clear();
    m_villageController = nullptr;
    m_tutorialController = nullptr;
}

void TrialCharactersController::Tick() {
    if (!m_tutorialController->IsPackageCompletedOrInProgress(TutorialController::FirstTutorialPackageID, false))
        return;
    const base::DateTime now = base::Clock::Device().UtcNow();
    if (IsRecent(m_lastCheckTime, std::chrono::seconds(CheckPeriod), now)) return;
    m_lastCheckTime = now;

    const auto& shares = BalanceManager::Instance().TrialCharacters;
    for (const auto& share : shares) Check(*share);
    for (const auto& [id, character] : m_villageController->Arsenal().PremiumCharacters()) {
        const auto isOwn = [&](const auto& share) { return share->ID == character->TrialShareID(); };
        if (character->IsTrial() && !m_needRemoveTrialCharacters.Contains(id) && !shares.Exists(isOwn))
            m_needRemoveTrialCharacters.Add(id);
    }
    if (m_needAddTrialCharacters.empty() && m_needRemoveTrialCharacters.empty()) return;
    EventNeedUpdateTrialCharacters.SafeInvoke(m_needAddTrialCharacters, m_needRemoveTrialCharacters);
    m_needAddTrialCharacters.Clear();
    m_needRemoveTrialCharacters.Clear();
}

void TrialCharactersController::Check(const TrialCharactersShareDesc& share) {
    const Arsenal& arsenal = m_villageController->Arsenal();
    BXList<int32_t>& processed = m_villageController->ProcessedTrialCharactersShares;
    const base::DateTime now = base::Clock::Device().UtcNow();
    const auto time = GetRepeatedPeriod({share.StartDate, share.EndDate}, share.RepeatDays, now);
    if (now < time.Start || now >= time.Finish) {
        if (!processed.Remove(share.ID)) return;
        for (const auto& [id, character] : arsenal.Characters())
            if (character->TrialShareID() == share.ID) m_needRemoveTrialCharacters.Add(id);
    } else if (!processed.Contains(share.ID)) {
        processed.Add(share.ID);
        const auto missing = share.PremiumCharactersSettings.FindAll([&](const TrialCharacterSettingsDesc& settings) {
            return !arsenal.HasCharacterOfType(ToCharacterType(settings.PremiumCharacterType));
        });
        if (!missing.empty()) m_needAddTrialCharacters.Add(share.ID, missing);
    }
}
