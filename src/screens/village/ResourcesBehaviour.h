#pragma once

#include "app/sound/SoundItem.h"
#include "screens/shared/CountBehaviours.h"

/// The player's silver and gold. Changes play a sound while the header with these numbers is visible.
class ResourcesBehaviour final : public UIBehaviourBase {
public:
    void OnInit() override;
    RECORD(ResourcesBehaviour)

private:
    void ShowAmount(IncrementalCounterBehaviour& counter, int32_t amount, SoundItem& sound);

    engine::Handle<IncrementalCounterBehaviour> m_premiumResourceCount, m_ordinaryResourceCount; // gold, silver
    SoundItem m_premiumCountChangeSound, m_ordinaryCountChangeSound;
};
