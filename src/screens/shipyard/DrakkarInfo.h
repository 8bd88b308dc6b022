#pragma once

#include "engine/ui/Image.h"
#include "game/balance/BalanceRecords.h"
#include "game/data/balance/VillageBalance.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

namespace ZR_Core {
struct CharacterDesc;
}

/// The ship's figurehead. One that the balance has lost counts as the bare prow.
ZR_Core::BalanceRecord<ZR_Core::DrakkarHeadBalanceDesc> WornHead();

/// A level of the ship: how it looks, and how far heroes rise with it.
class DrakkarInfoBehaviour final : public UIBehaviourBase {
public:
    /// Behind the last level it says that there is none.
    void SetDrakkar(int32_t level);
    RECORD(DrakkarInfoBehaviour)

private:
    engine::Handle<ZRText> m_level, m_maxCharacterLevel;
    engine::Handle<engine::Image> m_drakkarImage;
    base::Ref<engine::Sprite> m_comingSoonImage;
};

// ---- What stands beside the ship, in the room of its building

/// The ship's level, and how many heroes it carries.
class DrakkarInfo final : public UIBehaviourBase {
public:
    void OnInit() override;
    void UpdateDrakkarInfo();
    RECORD(DrakkarInfo)

private:
    bool m_nextLevelInfo = false; // of the next one; hidden behind the last
    engine::Handle<ZRText> m_level, m_capacityDesc, m_maxCharacterLevelDesc;
};

/// The ship's figurehead.
class HeadInfo final : public UIBehaviourBase {
public:
    void OnInit() override { FollowPanel(); }
    RECORD(HeadInfo)

private:
    void OnAppearStart() override;

    engine::Handle<ZRText> m_header, m_description;
};

/// The ship's crew, and how many of them have dice to throw.
class SquadInfo final : public UIBehaviourBase {
public:
    void OnInit() override { FollowPanel(); }
    void UpdateSquadInfo();
    void UpdateSquadInfo(const BXList<base::Ref<ZR_Core::CharacterDesc>>& characters);
    static bool IsNotPumpedCharacter(const ZR_Core::CharacterDesc& character);
    RECORD(SquadInfo)

private:
    void OnAppearStart() override { UpdateSquadInfo(); }

    engine::Handle<ZRText> m_persCount, m_notPumpedCount;
};
