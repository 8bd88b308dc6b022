#pragma once

#include "client/hud/lineup/SlotPopUp.h"
#include "core/events/Event.h"
#include "engine/ui/Image.h"
#include "game/battle/BattleKinds.h"

/// One of the modes in which a companion can fight.
class UIBattlePlayerAIModeItem final : public engine::Component {
public:
    CompanionMode Mode() const noexcept { return _mode; }
    void SetSelected(bool isSelected) { _selectionFrame->SetOn(isSelected); }
    RECORD(UIBattlePlayerAIModeItem)

private:
    CompanionMode _mode{};
    engine::Handle<engine::Image> _selectionFrame;
};

/// The icon of a mode.
struct UIBattlePlayerAIModeIconEntry {
    CompanionMode _mode{};
    base::Ref<engine::Sprite> _sprite;
    RECORD(UIBattlePlayerAIModeIconEntry)
};

/// A pop-up over a slot of the lineup, in which the player chooses how a companion fights. Their own hero fights on.
/// Since further presses of the slot choose the next mode, it closes soon after the last one.
class UIBattlePlayerAIModeSelector final : public SlotPopUp {
public:
    // Always raised with true. The same handlers receive the events of UIBattleAIChoiceBehaviour, which pass false.
    ActionNative<bool> EventModeSelectorShowBegin, EventModeSelectorHideEnded;

    /// True in battles against other players, but not for new players.
    static bool IsAvailable();
    void Tick() override;
    bool IsSelectorShown() const noexcept { return IsShown(); }
    void ShowSelection(CompanionMode mode);
    void HideSelection(bool isImmediate) { Hide(isImmediate); }
    /// Marks the mode and restarts the time until the pop-up closes.
    void UpdateCurrentSelection(CompanionMode mode);
    Selectable GetStartSelectableItem() override { return nullptr; }
    RECORD(UIBattlePlayerAIModeSelector)

private:
    bool BlocksSteering() const override { return false; }
    void OnShowBegin() override { EventModeSelectorShowBegin.SafeInvoke(true); }
    void OnHideEnded() override { EventModeSelectorHideEnded.SafeInvoke(true); }

    float m_timeToChoose = 3; // seconds
    float m_timeToChooseLeft = 0;
    SoundItem _showSound;
    engine::Handle<engine::Animation> _scrollListAnimation;
    base::Ref<engine::AnimationClip> _scrollListOpeningAnimation;
    BXList<engine::Handle<UIBattlePlayerAIModeItem>> _modeItems;
};
