#pragma once

#include "client/hud/lineup/BattleCharacterScrollItem.h"
#include "client/hud/lineup/SlotPopUp.h"
#include "ui/lists/UIScrollList.h"

/// Sorts living heroes first, then by strength.
struct CharacterComparer {
    bool operator()(const base::Ptr<DrakarCharacter>& a, const base::Ptr<DrakarCharacter>& b) const;
};

/// A list over a slot of the lineup, where the player chooses which of the waiting heroes leaves the ship to fight. The
/// heroes have large cards, unless one of the player's heroes is already fighting: then they are in a low row, so that
/// attackers stay visible.
class UIBattleAIChoiceBehaviour final : public SlotPopUp, public IBattleCharacterPanel {
public:
    using SorterType = std::function<void(BXList<base::Ptr<DrakarCharacter>>&)>;

    // Always raised with false. The same handlers receive the events of UIBattlePlayerAIModeSelector, which pass true.
    ActionNative<bool> EventAIChoiceListShowBegin, EventAIChoiceLisHideEnded;
    ActionNative<DrakarCharacter&> EventCharacterSelected;
    SorterType Sorter;

    void OnInit() override;
    void OnDeInit() override;

    bool ChoiceListShown() const noexcept { return IsShown(); }
    void ShowChoiceList() { Show(m_scrollListAnimation.Get(), m_scrollListOpeningAnimation, m_showChoiceListSound); }
    void HideChoiceList(bool isImmediate) { Hide(isImmediate); }
    void ForceHideList() { HideChoiceList(/*isImmediate*/ true); }
    /// Enables the buttons again after the tutorial has disabled them.
    void EnableRespawnControls();
    void SetDefaultSorter();
    void SetCustomSorter(SorterType sorter) { Sorter = std::move(sorter); }

    void ItemSelected(BattleCharacterScrollItem& item) override;
    void SpawnByGamepad(BattleCharacterScrollItem& item) override { ItemSelected(item); }
    Selectable GetStartSelectableItem() override;
    RECORD(UIBattleAIChoiceBehaviour)

private:
    void OnShowBegin() override;
    void OnHiding() override { ClearList(); }
    void OnHideEnded() override { EventAIChoiceLisHideEnded.SafeInvoke(false); }

    void ClearList();
    void Refill();
    BXList<base::Ptr<DrakarCharacter>> WaitingCharacters() const;
    void OnCharactersChanged(Drakar& ship, DrakarCharacterState state);

    engine::Handle<engine::Animation> m_scrollListAnimation;
    base::Ref<engine::AnimationClip> m_scrollListOpeningAnimation;
    engine::Handle<BX::Core::Engine::UILegacy::UIScrollList> m_scrollList;
    std::string m_itemPath, m_itemPathInFight;
    // Shown during a fight. Otherwise the text in the middle of the screen says what to do.
    engine::Handle<engine::SceneObject> m_titleInFight;
    engine::Handle<ZRText> m_charactersCount;
    SoundItem m_showChoiceListSound;

    base::Ref<engine::SceneObject> m_itemPrototype, m_itemPrototypeInFight;
    BXList<engine::Handle<BattleCharacterScrollItem>> m_items;
};
