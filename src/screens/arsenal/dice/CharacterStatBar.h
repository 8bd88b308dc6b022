#pragma once

#include "game/data/records/CharacterRecords.h"
#include "screens/shared/Timers.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UITabBehaviour.h"

namespace ZR_Client::UI::Village {

/// A character's stat as a bar. Not used by any template yet, so it only shows an example: half of the health.
class CharacterStatBar final : public UIBehaviourBase {
public:
    INNER_ENUM(StatBarType, int32_t, Health = 1, Damage, Ability1, Ability2)

    void OnInit() override { SubscribeToPanel(); }
    RECORD(CharacterStatBar)

private:
    void OnAppearStart() override;
    static int32_t GetCurrentValue() { return 1; }
    static int32_t GetMaxValue() { return 2; }

    StatBarType m_type = StatBarType::Health;
    engine::Handle<SmoothProgressBar> m_smoothBar;
    engine::Handle<UIProgressBarBehaviour> m_backBar;
    engine::Handle<ZRText> m_counter, m_name;
};

/// A tab that is the same for all characters. Not used by any template yet.
class CharacterStatsTab final : public UITabBehaviour {
public:
    void OnCharacterChanged(const ZR_Core::CharacterDesc&) {}
    RECORD(CharacterStatsTab)
};

}
