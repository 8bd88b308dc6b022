#pragma once

#include "base/DateTime.h"
#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/data/balance/Characters.h"
#include "village/Forward.h"

/// Premium heroes that players can try for some days. This class only decides which ones to add and remove, and the
/// village host does it.
class TrialCharactersController : public base::Object {
public:
    static constexpr int32_t CheckPeriod = 60; ///< seconds on the device's clock

    /// Heroes to add, by the ID of the promotion ("share") that offers them, and the IDs of heroes to remove.
    ActionNative<const BXDictionary<int32_t, BXList<TrialCharacterSettingsDesc>>&, const BXList<int32_t>&>
        EventNeedUpdateTrialCharacters;

    void Init(::VillageController& villageController, ::TutorialController& tutorialController);
    void Tick();
    void DeInit();

private:
    void Check(const TrialCharactersShareDesc& promotion);

    base::Ptr<::VillageController> m_villageController;
    base::Ptr<::TutorialController> m_tutorialController;
    base::DateTime m_lastCheckTime;
    // Collected by a check.
    BXDictionary<int32_t, BXList<TrialCharacterSettingsDesc>> m_needAddTrialCharacters;
    BXList<int32_t> m_needRemoveTrialCharacters;
};
