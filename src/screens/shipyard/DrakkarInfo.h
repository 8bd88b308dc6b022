#pragma once

#include "engine/ui/Image.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/VillageBalance.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Core {
struct CharacterDesc;
}

/// Returns the ship's figurehead. If the balance no longer contains it, returns the bare prow.
ZR_Core::BalanceRecord<ZR_Core::DrakkarHeadBalanceDesc> GetDrakkarHead();

/// Shows a level of the ship: its appearance and its level limit for characters.
class DrakkarInfoBehaviour final : public UIBehaviourBase {
public:
    /// Above the maximum level, shows that there are no more levels.
    void SetDrakkar(int32_t level);
    RECORD(DrakkarInfoBehaviour)

private:
    engine::Handle<ZRText> m_level, m_maxCharacterLevel;
    engine::Handle<engine::Image> m_drakkarImage;
    base::Ref<engine::Sprite> m_comingSoonImage;
};

// ---- Bubbles next to the ship, inside its building

/// The ship's level and the number of characters that it can carry.
class DrakkarInfo final : public UIBehaviourBase {
public:
    void OnInit() override;
    void UpdateDrakkarInfo();
    RECORD(DrakkarInfo)

private:
    bool m_nextLevelInfo = false; // shows the next level instead; hidden at the maximum level
    engine::Handle<ZRText> m_level, m_capacityDesc, m_maxCharacterLevelDesc;
};

/// The ship's figurehead.
class HeadInfo final : public UIBehaviourBase {
public:
    void OnInit() override { SubscribeToPanel(); }
    RECORD(HeadInfo)

private:
    void OnAppearStart() override;

    engine::Handle<ZRText> m_header, m_description;
};

/// The ship's crew, and how many of them have dice to throw.
class SquadInfo final : public UIBehaviourBase {
public:
    void OnInit() override { SubscribeToPanel(); }
    void UpdateSquadInfo();
    void UpdateSquadInfo(const BXList<base::Ref<ZR_Core::CharacterDesc>>& characters);
    /// True if the character has dice to throw.
    static bool IsNotPumpedCharacter(const ZR_Core::CharacterDesc& character);
    RECORD(SquadInfo)

private:
    void OnAppearStart() override { UpdateSquadInfo(); }

    engine::Handle<ZRText> m_persCount, m_notPumpedCount;
};
