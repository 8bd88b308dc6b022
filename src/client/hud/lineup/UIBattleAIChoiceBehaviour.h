#pragma once

#include "client/hud/lineup/BattleCharacterScrollItem.h"
#include "client/hud/lineup/SlotPopUp.h"
#include "ui/lists/UIScrollList.h"

/// Heroes who can come stand first, then the strongest.
struct CharacterComparer {
    bool operator()(const base::Ptr<DrakarCharacter>& a, const base::Ptr<DrakarCharacter>& b) const;
};

/// Over a slot of the lineup: the heroes who wait in the ship, for the player to send one. They stand there from head
/// to foot, unless one of his fights: then they are a low row, or he wouldn't see who strikes him.
class UIBattleAIChoiceBehaviour final : public SlotPopUp, public IBattleCharacterPanel {
public:
    using SorterType = std::function<void(BXList<base::Ptr<DrakarCharacter>>&)>;

    // Raised for the list, always with false: those of the selector of modes say true.
    ActionNative<bool> EventAIChoiceListShowBegin, EventAIChoiceLisHideEnded;
    ActionNative<DrakarCharacter&> EventCharacterSelected;
    SorterType Sorter;

    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    bool ChoiceListShown() const noexcept { return IsShown(); }
    void ShowChoiceList() { Show(m_scrollListAnimation.Get(), m_scrollListOpeningAnimation, m_showChoiceListSound); }
    /// The player hasn't asked for it and may strike right now: what he presses counts once he has seen it.
    void OfferChoiceList();
    void HideChoiceList(bool isImmediate) { Hide(isImmediate); }
    void ForceHideList() { HideChoiceList(true); }
    /// Called after the tutorial has switched them off.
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
    engine::Handle<engine::SceneObject> m_titleInFight; // else the middle of the screen tells what to do
    float m_timeToSee = 0.8f;                           // seconds
    engine::Handle<ZRText> m_charactersCount;
    SoundItem m_showChoiceListSound;

    base::Ref<engine::SceneObject> m_itemPrototype, m_itemPrototypeInFight;
    BXList<engine::Handle<BattleCharacterScrollItem>> m_items;
    float m_timeToSeeLeft = 0;
};
