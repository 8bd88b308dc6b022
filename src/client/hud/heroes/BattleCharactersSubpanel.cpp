/*
 * Lists the heroes of the player's ship in sorted order and shows the selected one in one of three
 * views. Refill builds the items and selects one; ItemSelected marks it and raises
 * EventCharacterSelected, through which the subpanel passes the hero to the current view and on to
 * its own listeners. The subpanel remembers the hero, so that a view chosen later gets it too, and
 * returns it to the list on the next Show. Gamepad focus moves between the list and the current
 * view.
 */
#include "client/hud/heroes/BattleCharactersSubpanel.h"

#include "app/assets/AssetProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/frontend/UIFrontend.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/CameraManager.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/input/Input.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/formulas/Metascore.h"

using BX::Core::Engine::Assert;

DESCRIBE(BattleCharactersListSubpanel, Base<UIBehaviourBase>, m_charactersCount, m_metascore, m_gamepad, m_scrollList,
         m_itemPath)
DESCRIBE(BattleCharactersSubpanel, Base<Subpanel>, m_charactersListView, m_toggleGroup, m_character3dView,
         m_characterStatsView, m_abilitiesInfoView, m_character3dSelectable, m_characterStatsSelectable,
         m_abilitiesSelectable, m_charactersListSelectable)

static Drakar& Ship() {
    // The results are dereferenced without a check, so callers need a battle controller in which
    // the player has a ship.
    return *GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(
        Profile::Instance().AuthenticationSettings.PlayerID);
}

// ---- The list

void BattleCharactersListSubpanel::OnInit() {
    m_itemPrototype = AssetProvider::Instance().LoadAsset<engine::SceneObject>(m_itemPath);
    m_characters.Start(*GameProgram().BattleController()->CharacterManager, [this](CharacterHuman& hero,
                                                                                   ViewSubscriptions& subscriptions) {
        subscriptions.Add(hero.EventChangeSoul, [this](Character& character, bool) { RememberLocalHero(character); });
        // The event reports only later changes, so a hero that the player already controls has to
        // be recorded here.
        RememberLocalHero(hero);
    });
    // Updates the items in place: their order and the selection stay as they are until the next
    // Refill.
    ViewSubscriptions::Add(m_subscriptions, Ship().EventCharactersChanged, [this](Drakar&, DrakarCharacterState) {
        UpdateCounters();
        for (const auto& item : m_items) item->RefreshCharacterState(); // other heroes may be available now
    });
    SubscribeToPanel();
}

void BattleCharactersListSubpanel::OnDeInit() {
    m_characters.Stop();
    ClearList();
    m_itemPrototype = nullptr;
}

void BattleCharactersListSubpanel::RememberLocalHero(const Character& character) {
    // Losing control of a hero doesn't clear the ID; only another hero of the local player
    // replaces it. Refill can thus still select the hero that was played last.
    if (character.IsLocalPlayer()) m_lastLocalPlayerCharacterDBID = character.DBID;
}

void BattleCharactersListSubpanel::OnAppearStart() {
    Refill();
    UpdateCounters();
}

/// The Home key sorts the list again.
void BattleCharactersListSubpanel::Tick() {
    if (engine::Input::Current().Keys().WentDown(engine::Key::Home)) Refill();
}

void BattleCharactersListSubpanel::ClearList() {
    // Without this, ItemSelected would call ResetSelection on an item of the old list.
    m_lastSelectedItem = nullptr;
    m_items.Clear();
    m_scrollList->Clear();
}

void BattleCharactersListSubpanel::Refill() {
    ClearList();
    // Sorting works on this list of pointers, so the order of the heroes in the ship doesn't
    // change.
    BXList<base::Ptr<DrakarCharacter>> heroes;
    for (const auto& hero : Ship().Characters) heroes.Add(hero.Get());
    // Tuples compare from left to right, false comes before true, and the minus signs put high
    // values first. Living heroes of level 10 with metascores 500 and 700 and a dead one of level
    // 20 end up as 700, 500, dead. Heroes with equal keys keep the ship's order.
    std::ranges::stable_sort(heroes, {}, [](const auto& hero) { // strongest first, dead heroes last
        return std::tuple(hero->State() == DrakarCharacterState::Dead, -hero->Level(), -hero->Desc.Metascore);
    });
    m_scrollList->AddItems<BattleCharacterScrollItem>(*m_itemPrototype, heroes.Count(),
                                                      [this, heroes](BattleCharacterScrollItem& item) {
                                                          item.SetScrollItemsContainer(this);
                                                          // The number of items added so far is the index of
                                                          // the next hero. This needs the list emptied at the
                                                          // start of Refill, and the item added only after it
                                                          // has got its character.
                                                          item.SetCharacter(*heroes[m_items.Count()]);
                                                          m_items.Add(item);
                                                      });
    // The lowest int32_t stands for no controlled hero so far. The hero played last has priority
    // over the one selected last in the panel; if the ID isn't in the list, the first item is
    // taken. An empty list selects nothing and raises no event.
    const bool hasControlledHero = m_lastLocalPlayerCharacterDBID != std::numeric_limits<int32_t>::min();
    const int32_t selectedId = hasControlledHero       ? m_lastLocalPlayerCharacterDBID
                               : LastSelectedCharacter ? LastSelectedCharacter->DBID()
                                                       : -1;
    const auto* chosen = m_items.Find([=](const auto& item) { return item->Desc()->DBID() == selectedId; });
    if (!chosen && !m_items.empty()) chosen = &m_items[0];
    if (!chosen) return;
    if (m_gamepad) m_gamepad->GamepadStartSelectableItem = (*chosen)->GetObject().Get<ISelectableItem>();
    ItemSelected(**chosen);
}

void BattleCharactersListSubpanel::ItemSelected(BattleCharacterScrollItem& item) {
    // Selecting the same item again does nothing, so listeners hear of changes only.
    if (m_lastSelectedItem.Get() == &item) return;
    if (m_lastSelectedItem) m_lastSelectedItem->ResetSelection();
    item.SetFirstSelection();
    m_lastSelectedItem = item;
    EventCharacterSelected.SafeInvoke(*item.Desc());
}

void BattleCharactersListSubpanel::SpawnByGamepad(BattleCharacterScrollItem&) {
    // The cast also gives null if there is no current panel, so the button does nothing unless the
    // battle menu is open.
    auto* menu = Frontend() ? dynamic_cast<BattleSubpanels*>(Frontend()->CurrentPanel().Get()) : nullptr;
    if (menu) menu->SpawnCharacterFromGamepad();
}

void BattleCharactersListSubpanel::UpdateCounters() {
    const auto show = [](ZRText& label, const char* key, int32_t value) {
        label.SetText(StringExt::SetMessageArgs(StringExt::Translate(key), value));
    };
    show(*m_charactersCount, "lbl_arsenal_warriros_count", Ship().Characters.Count());
    show(*m_metascore, "lbl_player_metascore", PartyMetascoreCalculator(Ship().Characters).Metascore());
}

// ---- The heroes tab

void BattleCharactersSubpanel::OnInit() {
    // From here on m_selectedView must not be null, as the other methods call it without a check.
    // The two other views start hidden, so that one view is visible at a time.
    m_selectedView = m_character3dView.Get();
    m_characterStatsView->Hide();
    m_abilitiesInfoView->Hide();
    m_subscriptions.Add(m_toggleGroup->EventSelectedToggleChange,
                        [this](UIToggleBehaviour&) { OnViewChosen(m_toggleGroup->SelectedIndex()); });
    m_subscriptions.Add(m_charactersListView->EventCharacterSelected,
                        Method<&BattleCharactersSubpanel::OnCharacterSelected>(this));
}

void BattleCharactersSubpanel::OnDeInit() {
    m_shownEvents.Clear();
    m_selectedCharacter = nullptr;
}

void BattleCharactersSubpanel::Show() {
    if (BattleRenderer* battle = BattleRenderer::TryInstance()) battle->CameraManager().EnableInput(false);
    m_selectedView->Show();
    // Set before the subpanel is shown, so that a Refill from then on can find the hero again.
    m_charactersListView->LastSelectedCharacter = m_selectedCharacter;
    Subpanel::Show();
    if (!Frontend()) return;
    Frontend()->BattleSubpanelsSubpanelShown = true;
    if (auto* menu = dynamic_cast<BattleSubpanels*>(Frontend()->CurrentPanel().Get())) {
        m_gamepad = menu->Gamepad();
        // LB leads to the current view and RB back to the list. These subscriptions are added on
        // each Show and cleared in Hide; otherwise, one click would be handled several times after
        // reopening.
        m_shownEvents.Add(menu->EventLBClick, [this](GamepadPanelBehaviour&) { FocusView(); });
        m_shownEvents.Add(menu->EventRBClick,
                          [this](GamepadPanelBehaviour& gamepad) { gamepad.SelectItem(m_charactersListSelectable); });
        m_gamepad->SelectItem(m_charactersListSelectable);
    }
}

void BattleCharactersSubpanel::Hide() {
    m_shownEvents.Clear();
    if (Frontend()) Frontend()->BattleSubpanelsSubpanelShown = false;
    if (BattleRenderer* battle = BattleRenderer::TryInstance()) battle->CameraManager().EnableInput(true);
    Subpanel::Hide();
}

void BattleCharactersSubpanel::HideFinish() {
    Subpanel::HideFinish();
    // The view is hidden here and not in Hide, so it stays visible until hiding has finished.
    m_selectedView->Hide();
}

void BattleCharactersSubpanel::OnCharacterSelected(DrakarCharacter& character) {
    m_selectedCharacter = &character;
    m_selectedView->SetCharacter(character);
    EventCharacterSelected.SafeInvoke(character);
}

IBattleCharacterInfoPanel* BattleCharactersSubpanel::ViewAt(int32_t index) const {
    IBattleCharacterInfoPanel* const views[] = {m_character3dView.Get(), m_characterStatsView.Get(),
                                                m_abilitiesInfoView.Get()};
    // The sign is tested before the cast, because -1 would become a huge size_t. The order of the
    // views must match the toggles and the selectables in FocusView.
    return index >= 0 && size_t(index) < std::size(views) ? views[index] : nullptr;
}

void BattleCharactersSubpanel::OnViewChosen(int32_t index) {
    auto* const view = ViewAt(index);
    if (!view) return Assert::Throw("Invalid index for tabs toggle.", this);
    m_selectedView->Hide();
    m_selectedView = view;
    m_selectedView->Show();
    // While hidden, a view isn't told about selections, so it gets the current hero now.
    if (m_selectedCharacter) m_selectedView->SetCharacter(*m_selectedCharacter);
    FocusView();
}

void BattleCharactersSubpanel::FocusView() {
    const engine::Handle<SelectableItem>* const selectables[] = {&m_character3dSelectable, &m_characterStatsSelectable,
                                                                 &m_abilitiesSelectable};
    const int32_t index = m_toggleGroup->SelectedIndex();
    if (index < 0 || size_t(index) >= std::size(selectables))
        return Assert::Throw("Unknown selected index in toggle group! Index " + base::ToText(index), this);
    // The gamepad is known only after a Show with the battle menu open; until then, the focus
    // stays where it is.
    if (m_gamepad) m_gamepad->SelectItem(*selectables[index]);
}
