#include "client/hud/lineup/UIBattleAIChoiceBehaviour.h"

#include "app/assets/AssetProvider.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/ui/Rectangle.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"

DESCRIBE(UIBattleAIChoiceBehaviour, Base<SlotPopUp>, m_scrollListAnimation, m_scrollListOpeningAnimation, m_scrollList,
         m_itemPath, m_itemPathInFight, m_titleInFight, m_charactersCount, m_showChoiceListSound)

static Drakar& Ship() {
    return *GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(GameProgram().Session()->AccountID());
}

void UIBattleAIChoiceBehaviour::OnInit() {
    SlotPopUp::OnInit();
    SetDefaultSorter();
    m_itemPrototype = AssetProvider::Instance().LoadAsset<engine::SceneObject>(m_itemPath);
    m_itemPrototypeInFight = AssetProvider::Instance().LoadAsset<engine::SceneObject>(m_itemPathInFight);
    ViewSubscriptions::Add(m_subscriptions, Ship().EventCharactersChanged,
                           Method<&UIBattleAIChoiceBehaviour::OnCharactersChanged>(this));
    m_charactersCount->SetText(base::ToText(Ship().Characters.Count()));
}

void UIBattleAIChoiceBehaviour::OnDeInit() {
    SlotPopUp::OnDeInit();
    m_itemPrototype = m_itemPrototypeInFight = nullptr;
}

void UIBattleAIChoiceBehaviour::OnShowBegin() {
    Refill();
    EventAIChoiceListShowBegin.SafeInvoke(/*isModeSelector*/ false);
}

void UIBattleAIChoiceBehaviour::EnableRespawnControls() {
    const auto enable = [](const UIBehaviourBase& widget) {
        if (const auto& control = widget.Control()) control->GetObject().Get<engine::Collider2D>()->SetOn(true);
    };
    enable(*this);
    for (const auto& item : m_items) enable(*item);
}

// ---- Contents

bool CharacterComparer::operator()(const base::Ptr<DrakarCharacter>& a, const base::Ptr<DrakarCharacter>& b) const {
    const auto rank = [](const DrakarCharacter& character) {
        return std::tuple(character.State() == DrakarCharacterState::Dead, -character.Level(),
                          -character.Desc.Metascore, character.Type());
    };
    return rank(*a) < rank(*b);
}

void UIBattleAIChoiceBehaviour::SetDefaultSorter() {
    Sorter = [](BXList<base::Ptr<DrakarCharacter>>& characters) {
        std::ranges::stable_sort(characters, CharacterComparer());
    };
}

BXList<base::Ptr<DrakarCharacter>> UIBattleAIChoiceBehaviour::WaitingCharacters() const {
    BXList<base::Ptr<DrakarCharacter>> waiting;
    for (const auto& character : Ship().Characters)
        if (character->State() == DrakarCharacterState::Wait) waiting.Add(character);
    Sorter(waiting);
    return waiting;
}

void UIBattleAIChoiceBehaviour::ClearList() {
    m_items.Clear();
    m_scrollList->Clear();
}

void UIBattleAIChoiceBehaviour::Refill() {
    ClearList();
    const bool isInFight = LocalHeroTracker::IsAnyFighting(GameProgram().Session()->AccountID());
    engine::SceneObject& prototype = isInFight ? *m_itemPrototypeInFight : *m_itemPrototype;
    m_titleInFight->SetActive(isInFight);
    engine::Rectangle& rectangle = *GetObject().Get<engine::Rectangle>();
    rectangle.SetSizeDelta({rectangle.SizeDelta().X, prototype.Get<engine::Rectangle>()->SizeDelta().Y});
    const auto waiting = WaitingCharacters();
    m_scrollList->AddItems<BattleCharacterScrollItem>(prototype, waiting.Count(),
                                                      [this, waiting](BattleCharacterScrollItem& item) {
                                                          item.SetScrollItemsContainer(this);
                                                          item.SetCharacter(*waiting[m_items.Count()]);
                                                          item.SetKey(m_items.Count());
                                                          m_items.Add(item);
                                                      });
}

void UIBattleAIChoiceBehaviour::OnCharactersChanged(Drakar&, DrakarCharacterState state) {
    if (state == DrakarCharacterState::PreparingToSpawn || state == DrakarCharacterState::InBattle)
        return HideChoiceList(/*isImmediate*/ false);
    if (!ChoiceListShown()) return;
    // The rows stay, but may show other heroes.
    const auto waiting = WaitingCharacters();
    for (int32_t i = 0; i < std::min(waiting.Count(), m_items.Count()); i++) m_items[i]->SetCharacter(*waiting[i]);
}

void UIBattleAIChoiceBehaviour::ItemSelected(BattleCharacterScrollItem& item) {
    const base::Ptr<DrakarCharacter> character = item.Desc();
    if (!character || character->State() != DrakarCharacterState::Wait) return;
    HideChoiceList(/*isImmediate*/ false);
    EventCharacterSelected.SafeInvoke(*character);
}

Selectable UIBattleAIChoiceBehaviour::GetStartSelectableItem() {
    return m_items.empty() ? nullptr : m_items[0]->GetObject().Get<ISelectableItem>();
}
