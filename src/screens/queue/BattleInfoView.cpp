/*
 * Shows what the player takes into battle, namely the drakkar's head, the glyphs, the heroes and
 * their metascore, with buttons that lead to the buildings where these are changed. BattleInfoView
 * fills its parts once in OnInit() and again on events of the village, while the glyph views
 * subscribe on their own. A click on a button first has to pass TryStartLeaving(), which blocks
 * further clicks through m_isLeaving. GoTo() then enters the building and lifts the block if the
 * player stays.
 */
#include "screens/queue/BattleInfoView.h"

#include "app/assets/AssetPathProvider.h"
#include "app/texts/Numbers.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/Goods.h"
#include "village/items/InventoryEquip.h"
#include "village/session/TutorialController.h"

DESCRIBE(BattleInfoCharacterView, Base<UIBehaviour>, _image, _emptySprite)
DESCRIBE(BattleInfoDrakkarHeadView, Base<UIBehaviour>, _drakkarHeadTypeIcon, _nameText, _descText)
DESCRIBE(BattleInfoGlyphView, Base<UIBehaviour>, _glyphTypeIcon, _glyphFormIcon, _glyphCountPatchIcon, _countText,
         _index)
DESCRIBE(BattleInfoView, Base<UIBehaviourBase>, _mighText, _battleInfoDrakkarHeadView, _battleInfoGlyphViews,
         _battleInfoCharacterViews, _infoButtons, OPERATION(OnCharactersClicked), OPERATION(OnGlyphsClicked),
         OPERATION(OnDrakkarHeadClicked))

// ---- Parts

void BattleInfoCharacterView::UpdateCharacter(const ZR_Core::CharacterDesc* character) {
    // A null character means a free place. The sprite must be reset then, or the view would go on
    // showing its previous hero.
    if (character)
        SetSprite(_image, AssetPathProvider::CharacterIcon(character->Type));
    else
        _image->Sprite = _emptySprite;
}

void BattleInfoDrakkarHeadView::UpdateInfo(const ZR_Core::DrakkarHeadBalanceDesc& head) {
    _nameText->SetText(TextProvider::GetDrakkarHeadName(head.Type));
    _descText->SetText(TextProvider::GetDrakkarHeadFullDescription(head));
    // The default head has no icon of its own type. Its picture depends on the drakkar's level.
    SetSprite(_drakkarHeadTypeIcon, head.Type == DrakkarHeadType::Default
                                        ? AssetPathProvider::DrakkarHeadDefault(Village().Drakkar().Level())
                                        : AssetPathProvider::DrakkarHead(head.Type));
}

void BattleInfoGlyphView::OnInit() {
    InventoryEquip& equipment = *Village().InventoryEquip;
    m_subscriptions.Add(equipment.EventLocketGlyphChanged, Method<&BattleInfoGlyphView::UpdateGlyph>(this));
    const auto& glyphs = equipment.LocketGlyphs();
    // The event reports only changes, so the current glyph is fetched here. A place beyond the end
    // of the list counts as empty. The second argument is the old glyph, which UpdateGlyph()
    // ignores.
    UpdateGlyph(_index, nullptr, _index < glyphs.Count() ? glyphs[_index] : nullptr);
}

void BattleInfoGlyphView::UpdateGlyph(int32_t index, const base::Ref<VillageGlyph>&,
                                      const base::Ref<VillageGlyph>& glyph) {
    // The views share one event for all places, and each picks out its own index.
    if (index != _index) return;
    for (const auto& icon : {_glyphTypeIcon, _glyphFormIcon, _glyphCountPatchIcon}) icon->SetOn(bool(glyph));
    _countText->SetText(glyph ? base::ToText(glyph->Count()) : "");
    // The icons and the count have been cleared by now, so an emptied place shows nothing of its
    // former glyph.
    if (!glyph) return;
    SetSprite(_glyphTypeIcon, AssetPathProvider::GlyphIcon(int32_t(glyph->BalanceID())));
    SetSprite(_glyphFormIcon, AssetPathProvider::GlyphStone(glyph->ActivityType()));
}

// ---- Overview

void BattleInfoView::OnInit() {
    auto& village = Village();
    m_subscriptions.Add(village.Drakkar().EventDrakkarHeadSetup, [this](const ZR_Core::DrakkarHeadBalanceDesc& head) {
        _battleInfoDrakkarHeadView->UpdateInfo(head);
    });
    m_subscriptions.Add(village.EventAdditionalCharacterSlotsCountChanged, [this](bool isOnDrakkar) {
        // Places outside the drakkar don't appear in this view.
        if (isOnDrakkar) UpdateCharacters();
    });
    // The metascore is computed from the heroes on the drakkar, so both are refreshed together.
    m_subscriptions.Add(village.Arsenal().EventCharactersChanged, [this](const auto&) {
        UpdateCharacters();
        UpdateMetascore();
    });
    _battleInfoDrakkarHeadView->Init();
    for (const auto& glyph : _battleInfoGlyphViews) glyph->Init();
    UpdateCharacters();
    UpdateMetascore();
    // There may be no current head yet. The view is then filled by the subscription above.
    if (const auto& head = village.Drakkar().CurrentHead()) _battleInfoDrakkarHeadView->UpdateInfo(*head);
    SubscribeToPanel();
    SetButtonsInteractable(true);
}

void BattleInfoView::OnDeInit() {
    for (const auto& glyph : _battleInfoGlyphViews) glyph->DeInit();
    _battleInfoDrakkarHeadView->DeInit();
}

void BattleInfoView::UpdateCharacters() {
    const Arsenal& arsenal = Village().Arsenal();
    const auto heroes = arsenal.DrakkarCharacters().Values();
    // The larger number wins, so heroes stay visible even if they outnumber the places. With 2
    // heroes and 4 places, views 0 and 1 show heroes, 2 and 3 are empty, and the rest are hidden.
    // Heroes beyond the last view aren't shown.
    const int32_t slotCount = std::max(heroes.Count(), arsenal.DrakkarPlacesCount());
    for (int32_t i = 0; i < _battleInfoCharacterViews.Count(); ++i) {
        _battleInfoCharacterViews[i]->GetObject().SetActive(i < slotCount);
        _battleInfoCharacterViews[i]->UpdateCharacter(i < heroes.Count() ? heroes[i].Get() : nullptr);
    }
}

void BattleInfoView::UpdateMetascore() {
    _mighText->SetText(
        Numbers::FormatGrouped(MetascoreOf(Village(), Village().Arsenal().DrakkarCharacters().Values())));
}

// ---- Links to the buildings

void BattleInfoView::SetButtonsInteractable(bool isInteractable) {
    // The flag and the buttons change together, so set m_isLeaving only through this method.
    m_isLeaving = !isInteractable;
    for (const auto& button : _infoButtons) button->SetOn(isInteractable);
}

bool BattleInfoView::TryStartLeaving() {
    // The first click gets true and disables the buttons. A second one gets false until
    // SetButtonsInteractable(true) is called, so two buttons can't start two moves.
    if (m_isLeaving) return false;
    SetButtonsInteractable(false);
    return true;
}

void BattleInfoView::GoTo(VillageBuildingType building, std::function<void()> then) {
    // The callback holds its own copy of `then`, so it doesn't depend on this call's locals.
    // `then` may be empty.
    BuildingPanel::Enter(building, [then](const auto&) {
        if (then) then();
    });
    const auto* const header = HeaderPanel::Current();
    // Without this, the buttons would stay disabled for a player who hasn't left. A missing header
    // counts as staying.
    if (!header || !header->IsShortcutNow()) SetButtonsInteractable(true); // the player stays here
}

void BattleInfoView::OnCharactersClicked() {
    if (!TryStartLeaving()) return;
    // Must be read before GoTo(), which may change the building. A player who was already in the
    // hall gets the subpanel at once, and one who arrives gets it only after completing the
    // lesson.
    const bool wasInHall = BuildingPanel::IsIn(VillageBuildingType::GreatHall);
    GoTo(VillageBuildingType::GreatHall, [wasInHall] {
        // The lesson of the great hall starts on arrival, unless it has been completed.
        if (wasInHall || PlayerTutorial().IsGreatHallCompleted())
            VillageSubpanels::Open(
                [](auto& halves) { halves.ShowStartArsenalFrom(CharactersSubpanelOpenSourceType::None); });
    });
}

void BattleInfoView::OnGlyphsClicked() {
    // The shrine needs no further step on arrival, so the callback is empty.
    if (TryStartLeaving()) GoTo(VillageBuildingType::Shrine, nullptr);
}

void BattleInfoView::OnDrakkarHeadClicked() {
    // Unlike the great hall, the shipyard opens its subpanel on arrival without asking the
    // tutorial.
    if (!TryStartLeaving()) return;
    GoTo(VillageBuildingType::Shipyard,
         [] { VillageSubpanels::Open([](auto& halves) { halves.ShowStartShipyard(ShipyardPanelState::Heads); }); });
}
