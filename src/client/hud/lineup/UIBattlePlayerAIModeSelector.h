#pragma once

#include "client/hud/lineup/SlotPopUp.h"
#include "core/events/Event.h"
#include "engine/ui/Image.h"
#include "game/battle/BattleKinds.h"
#include "ui/navigation/GamepadPanelBehaviour.h"

/// One of the ways in which a companion can fight.
class UIBattlePlayerAIModeItem final : public engine::Component {
public:
    CompanionMode Mode() const noexcept { return _mode; }
    void SetSelected(bool isSelected) { _selectionFrame->SetOn(isSelected); }
    RECORD(UIBattlePlayerAIModeItem)

private:
    CompanionMode _mode{};
    engine::Handle<engine::Image> _selectionFrame;
};

/// The picture of such a way.
struct UIBattlePlayerAIModeIconEntry {
    CompanionMode _mode{};
    base::Ref<engine::Sprite> _sprite;
    RECORD(UIBattlePlayerAIModeIconEntry)
};

/// Over a slot of the lineup: lets the player say how his companion fights.
class UIBattlePlayerAIModeSelector final : public ZR_Client::UI::Common::GamepadBase {
public:
    // Of the selector, always with true: those of the list of heroes say false.
    ActionNative<bool> EventModeSelectorShowBegin, EventModeSelectorHideEnded;

    using GamepadBase::Init;
    void Init(::Panel& owner) override;
    void DeInit() override;
    void Tick() override;

    /// In battles against others, and not for new players.
    static bool IsAvailable();
    bool IsSelectorShown() const noexcept { return m_popUp.IsShown(); }
    void ShowSelection(CompanionMode mode);
    void HideSelection(bool isImmediate);
    void UpdateCurrentSelection(CompanionMode mode);
    Selectable GetStartSelectableItem() override;
    RECORD(UIBattlePlayerAIModeSelector)

private:
    void FinishHide();

    float _hideTime = 0.1f; // seconds
    SoundItem _showSound;
    engine::Handle<engine::Animation> _scrollListAnimation;
    base::Ref<engine::AnimationClip> _scrollListOpeningAnimation;
    BXList<engine::Handle<UIBattlePlayerAIModeItem>> _modeItems;
    SlotPopUp m_popUp;
};
