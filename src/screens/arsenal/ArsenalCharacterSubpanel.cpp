#include "screens/arsenal/ArsenalCharacterSubpanel.h"

#include "app/texts/Numbers.h"
#include "app/texts/ObsceneCensorManager.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/HeroActions.h"
#include "core/diagnostics/Assert.h"
#include "core/utils/CallIfRegistered.h"
#include "game/balance/BalanceManager.h"
#include "game/data/util/LuckCalculator.h"
#include "protocol/lobby/IBattleSearch.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/items/HeroBoards.h"
#include "screens/shared/prices/StoreCharacterInfoUtils.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/locks/TutorialUniqueComponent.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/SmallBuildings.h"
#include "village/heroes/Arsenal.h"
#include "village/heroes/GreatHall.h"
#include "village/heroes/NewHero.h"
#include "village/heroes/VillageMetascore.h"
#include "village/items/InventoryEquip.h"
#include "village/session/TutorialController.h"
#include "village/trade/PersonalOffersController.h"

DESCRIBE(ArsenalCharacterSubpanel, Base<VillageBuildingSubpanel>, m_avatar, m_view, m_slots, m_level, m_metascore,
         m_luck, m_renameButton, m_fireButton, m_tabs, m_stats, m_shipyardIcon, m_tasksIcon, m_hire, m_offer, m_owned,
         m_hireWord, m_price, m_fullPrice, m_offerPercent, m_timeLeft, m_bundleDiscount, OPERATION(OnHireButtonClick),
         OPERATION(OnNextButtonClick), OPERATION(OnPrevButtonClick), OPERATION(OnRenameCharacterClick),
         OPERATION(OnFireCharacterClick), OPERATION(OnBackClick), OPERATION(OnMaxLevelInfoButtonClick),
         OPERATION(OnLevelLimitInfoButtonClick))

using ZR_Core::CharacterDesc;
using ZR_Core::EquipmentItemDesc;

static InventoryEquip& EquipmentInventory() { return *Village().InventoryEquip; }
static UIMessageBoard& Boards() { return UIMessageBoard::Instance(); }

// ---- Shown character

void ArsenalCharacterSubpanel::SetOpenSource(::OpenSourceType source, bool isOtherPlayer) {
    m_openSource = source;
    m_isOtherPlayer = isOtherPlayer;
}

/// Returns a reference that keeps the record alive, because the character may leave the arsenal while it is shown.
static ArsenalCharacterSubpanel::HeroRef FindSharedRecord(const CharacterDesc& hero, const PlayerHeroes* otherPlayer) {
    for (const auto& [id, ownHero] : Village().Arsenal().Characters())
        if (ownHero.Get() == &hero) return ownHero;
    if (otherPlayer)
        for (const auto& other : otherPlayer->Characters)
            if (other.Get() == &hero) return other;
    return Village().Arsenal().Characters()[hero.DBID]; // `hero` is a copy
}

void ArsenalCharacterSubpanel::SetCharacter(const ZR_Core::ICharacterInfo& character) {
    m_currentSlot = nullptr;
    m_bundle.Clear();
    m_character = character.Character ? FindSharedRecord(*character.Character, m_shownPlayer.Get()) : nullptr;
    if (character.StoreCharacter) m_offerInfo = *character.StoreCharacter;
    m_view->SetCharacterType(character.CharacterType());
}

void ArsenalCharacterSubpanel::SetCharactersListForComicsBundle(const BXList<ZR_Core::StoreCharacterInfo>& characters) {
    SetCharacter(characters[0]);
    m_bundle = characters;
}

/// Describes the shown offer in the other half of the screen, also without a bundle.
void ArsenalCharacterSubpanel::RefreshCharacterForComicsBundle() {
    if (const auto hallSubpanel = engine::As<IGreatHallCharacterSubpanel>(OtherSubpanel());
        hallSubpanel && !m_character)
        hallSubpanel->SetCharacterForComicsBundle(m_offerInfo);
}

void ArsenalCharacterSubpanel::Show() {
    const bool isPremium = IsPremium(CharacterInfo().CharacterType());
    m_fireButton->SetActive(BelongsToLocalPlayer() && (!isPremium || DeveloperSwitches::AllowPremiumDeletion));
    m_tabs->SetSelectedIndex(StartsWithStatsTab()); // 0: equipment; 1: stats
    VillageBuildingSubpanel::Show();
    Refresh();
    ShowTab();
    SubscribeToVillage();
    SetTutorialKeysRegistered(true);
}

/// Another character may be shown in the other half of the screen. The tutorial uses the one on the right.
void ArsenalCharacterSubpanel::SetTutorialKeysRegistered(bool areRegistered) const {
    if (PanelSide() != ::PanelSide::Right) return;
    for (const auto& key : TutorialUniqueComponent::GetAllIn(GetObject()))
        areRegistered ? key->Register() : key->Deregister();
}

void ArsenalCharacterSubpanel::SubscribeToVillage() {
    using Self = ArsenalCharacterSubpanel;
    const auto refresh = [this](const auto&...) { Refresh(); };
    auto& arsenal = Village().Arsenal();
    m_shownSubscriptions.Add(EquipmentInventory().EventItemEquipped, refresh);
    m_shownSubscriptions.Add(EquipmentInventory().EventItemUnequipped, refresh);
    m_shownSubscriptions.Add(EquipmentInventory().EventItemDestroyed, refresh);
    m_shownSubscriptions.Add(Village().EventGoldChanged, refresh);
    m_shownSubscriptions.Add(Village().Drakkar().EventUpgradeFinished, refresh);
    m_shownSubscriptions.Add(Village().PersonalOffersController->EventOfferViewed, refresh);
    m_shownSubscriptions.Add(Village().PersonalOffersController->EventOfferDeregistered, refresh);
    m_shownSubscriptions.Add(arsenal.EventCharacterValorChanged, refresh);
    m_shownSubscriptions.Add(arsenal.EventCharacterLevelIncreased, refresh);
    m_shownSubscriptions.Add(arsenal.EventCharacterLevelRethrowDice, refresh);
    m_shownSubscriptions.Add(arsenal.EventCharacterResetProgress, refresh);
    m_shownSubscriptions.Add(PlayerEvents().EventCharacterRenamed, Method<&Self::OnCharacterRenamed>(this));
    m_shownSubscriptions.Add(PlayerEvents().EventRemoveCharacter, Method<&Self::OnCharacterRemoved>(this));
    m_shownSubscriptions.Add(ZR_MultiplayerCore::CmdRemoveCharacters::EventExecute, [this](const auto& message) {
        for (const int32_t id : message->CharactersIDs) OnCharacterRemoved(id);
    });
    m_shownSubscriptions.Add(m_tabs->EventSelectedItemChange, Method<&Self::OnTabChanged>(this));
}

void ArsenalCharacterSubpanel::Hide() {
    SetTutorialKeysRegistered(false);
    m_shownSubscriptions.Clear();
    SlotUnselected();
    m_view->HideCharacter();
    VillageBuildingSubpanel::Hide();
}

void ArsenalCharacterSubpanel::Refresh() {
    if (BelongsToLocalPlayer() && !Village().Arsenal().IsMyCharacter(m_character->DBID)) return; // it was dismissed
    for (const Slot& slot : m_slots) slot->Refresh();
    if (m_currentSlot) m_currentSlot->SetFirstSelected();
    m_view->SetWeapons(WeaponLooks::ForItems(GetSlot(CharacterSlotType::RightWeapon)->Item().Get(),
                                             GetSlot(CharacterSlotType::LeftWeapon)->Item().Get()));
    m_avatar->SetCharacter(CharacterInfo(), m_isOtherPlayer);
    m_renameButton->SetActive(BelongsToLocalPlayer());
    ShowStats();
    ShowOffer();
}

void ArsenalCharacterSubpanel::ShowStats() const {
    const int32_t level = CharacterInfo().Level(),
                  shipLevel = m_isOtherPlayer ? m_shownPlayer->DrakkarLevel : Village().Drakkar().Level();
    m_level->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_level"), level));
    m_level->Color = UIManager::Instance().ColorSettings().GetCharacterLevel(level, shipLevel);
    if (!IsHired())
        m_metascore->SetText("-");
    else if (m_isOtherPlayer)
        m_metascore->SetText(Numbers::FormatGrouped(m_character->Metascore));
    else
        m_metascore->SetText(
            StringExt::SetMessageArgs(StringExt::Translate("lbl_metascore"), MetascoreOf(Village(), *m_character)));
    m_luck->SetText(LuckText());
}

std::string ArsenalCharacterSubpanel::LuckText() const {
    const auto levelUps = m_stats->LevelUps();
    if (levelUps.empty()) return "-";
    return base::Format("{0}%", int32_t(ZR_Core::Utils::LuckCalculator::GetLuckForCharacter(levelUps)));
}

// ---- Hiring

void ArsenalCharacterSubpanel::ShowOffer() {
    m_hire->SetActive(!IsHired());
    if (IsHired()) return;
    const CharacterType type = m_offerInfo.CharacterType;
    const bool isOwned = Village().GreatHall().IsPremiumCharacterBought(type);
    m_owned->SetActive(isOwned);
    m_offer->SetActive(!isOwned);
    m_bundleDiscount->GetObject().SetActive(!m_bundle.empty());
    if (isOwned) return;
    if (!m_bundle.empty()) return ShowBundleOffer();

    StoreCharacterInfoUtils::UpdatePrice(m_offerInfo);
    m_hireWord->SetText(StringExt::Translate(IsPremium(type) ? "lbl_buy" : "lbl_hire"));
    m_price->SetDesc(m_offerInfo.Price, m_offerInfo.ResourceType);
    const int32_t percent = Village().GreatHall().GetOfferPercent(type);
    // `percent` doesn't include the player's personal offer. If there is a `percent` to show, the personal offer
    // reduces both prices, so that they differ by `percent`. Otherwise, the offer only reduces the current price.
    const int32_t fullPrice = Village().GreatHall().GetPrice(type, m_offerInfo.Level, /*withDiscount*/ false,
                                                             /*withPersonalOffer*/ percent > 0);
    m_fullPrice->GetObject().SetActive(fullPrice > m_offerInfo.Price);
    m_fullPrice->SetInfo(fullPrice, m_offerInfo.ResourceType, /*useEnoughResourceColor*/ false);
    m_offerPercent->SetText(percent > 0 ? base::Format("-{0}%", percent) : "");
    const auto offer = Village().PersonalOffersController->TryGetPersonalOffer(
        Balance().GetCharacterBalance(ToCharacterViewType(type))->OfferType, /*isViewedByPlayer*/ true);
    m_timeLeft->GetObject().SetActive(bool(offer));
    if (offer) m_timeLeft->SetFinishTime(offer->FinishTime);
}

void ArsenalCharacterSubpanel::ShowBundleOffer() const {
    m_hireWord->SetText(StringExt::Translate("lbl_buy"));
    m_price->SetDesc(Village().GreatHall().GetAllCharactersBundlePrice(), ResourceType::Premium);
    m_bundleDiscount->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_bundle_discount"),
                                                        Balance().GeneralSettings->AllCharactersComicsBundleDiscount));
    m_fullPrice->GetObject().SetActive(false);
    m_timeLeft->GetObject().SetActive(false);
}

/// Returns the next or previous character of the bundle, or of all characters if there is no bundle.
ZR_Core::StoreCharacterInfo ArsenalCharacterSubpanel::GetNeighbourOffer(int32_t step) const {
    if (const int32_t count = m_bundle.Count(); count > 0) {
        const auto* const current =
            m_bundle.Find([this](const auto& one) { return one.CharacterType == m_offerInfo.CharacterType; });
        return m_bundle[(int32_t(current - m_bundle.data()) + step + count) % count];
    }
    CharacterViewType type = ToCharacterViewType(m_offerInfo.CharacterType);
    do type = step > 0 ? GetNext(type) : GetPrevious(type);
    while (!IsPlayerAI(type) || PlayerSession().IsCharacterDisabled(type)); // only heroes can be hired, not NPCs
    auto next = StoreCharacterInfoUtils::CreateDefault(ToCharacterType(type));
    next.OnDrakkar = m_offerInfo.OnDrakkar;
    return next;
}

void ArsenalCharacterSubpanel::ShowNextOffer(int32_t step) {
    const auto bundle = m_bundle;
    SetCharacter(GetNeighbourOffer(step));
    m_bundle = bundle;
    m_view->HideCharacter();
    Refresh();
    ShowTab();
    if (!m_bundle.empty()) return RefreshCharacterForComicsBundle(); // the stories of the whole bundle stay open
    if (const auto hallSubpanel = engine::As<IGreatHallCharacterSubpanel>(OtherSubpanel()))
        hallSubpanel->ReplaceCharacter(m_offerInfo);
}

void ArsenalCharacterSubpanel::OnHireButtonClick() {
    if (IsHired()) return;
    if (m_bundle.empty())
        StoreCharacterInfoUtils::TryBuy(m_offerInfo);
    else
        StoreCharacterInfoUtils::TryBuyBundle(m_offerInfo.CharacterType);
}

// ---- Tabs

bool ArsenalCharacterSubpanel::StartsWithStatsTab() const {
    return IsEditable() && m_character->CanIncreaseParamsCount > 0 &&
           PlayerTutorial().CurrentPackageID() != TutorialController::EquipTutorialPackageID;
}

void ArsenalCharacterSubpanel::OnTabChanged(int32_t) {
    if (!IsStatsTab() && IsHired()) {
        if (HasOpenSource(OpenSourceType::Statistics))
            Container()->ShowPlayerStatisticsSubpanel();
        else
            Container()->ShowActiveTab(Opposite(PanelSide()));
    }
    ShowTab();
}

/// With the stats tab, the other half of the screen shows a description of the character.
void ArsenalCharacterSubpanel::ShowTab() {
    if (!IsStatsTab()) return m_view->ShowCharacter(PanelSide());
    m_view->HideCharacter();
    for (const Slot& slot : m_slots) slot->HideChange();
    ShowDescription();
    m_stats->ForceShow();
}

void ArsenalCharacterSubpanel::ShowDescription() {
    if (HasOpenSource(OpenSourceType::Statistics))
        Container()->ShowOtherCharacterView(*m_character, m_shownPlayer);
    else if (IsHired())
        Container()->ShowCharacterView(*m_character, Opposite(PanelSide()), CharacterSource::Player);
}

// ---- Equipment

ArsenalCharacterSubpanel::Equipment ArsenalCharacterSubpanel::GetItem(CharacterSlotType slot) const {
    if (!IsHired()) // the host gives a hired character the same items
        return MakeHireItem(ToCharacterViewType(m_offerInfo.CharacterType), slot, Village().GreatHall().Level());
    if (!HasOpenSource(OpenSourceType::Statistics)) {
        const int32_t id = EquipmentInventory().GetCharacterEquipment(m_character->DBID).GetSlotItemDBID(slot);
        return EquipmentInventory().HasEquippedItem(id) ? EquipmentInventory().GetItem(id) : nullptr;
    }
    const auto* const equipment = m_shownPlayer->Equipment.Find(m_character->DBID);
    const auto* const item = equipment ? m_shownPlayer->EquipmentItems.Find(equipment->GetSlotItemDBID(slot)) : nullptr;
    return item ? *item : nullptr;
}

bool ArsenalCharacterSubpanel::IsDefaultItem(int32_t itemID) const {
    return HasOpenSource(OpenSourceType::Statistics) ? m_shownPlayer->DefaultItemIds.Contains(itemID)
                                                     : EquipmentInventory().IsDefaultItem(itemID);
}

bool ArsenalCharacterSubpanel::IsCanEquip(const EquipmentItemDesc& item, CharacterSlotType slot) const {
    return Balance().CanEquipItem(item, CharacterInfo().CharacterType()) &&
           CanContainItem(slot, Balance().AllRecipes[item.BalanceID]->ItemType);
}

ArsenalCharacterSubpanel::Slot ArsenalCharacterSubpanel::GetSlot(CharacterSlotType type) const {
    return *m_slots.Find([=](const Slot& slot) { return slot->Slot() == type; });
}

void ArsenalCharacterSubpanel::EquipItem(const EquipmentItemDesc& item, CharacterSlotType slot) {
    if (!IsEditable() || !EquipmentInventory().HasUnequippedItem(item.DBID)) return;
    if (!Balance().CanEquipItem(item, CharacterInfo().CharacterType()))
        return Boards().ShowMessage(UIMessageBoardType::CharacterRankLessThanItemRank);
    Equip(item, *GetSlot(slot));
}

void ArsenalCharacterSubpanel::EquipItem(const EquipmentItemDesc& item,
                                         const engine::Handle<IReplaceableTarget>& target) {
    if (const auto slot = engine::As<ArsenalEquipmentSlot>(target))
        EquipItem(item, slot->Slot());
    else
        BX::Core::Assert::Throw("Slot not found for target!");
}

void ArsenalCharacterSubpanel::SetDefaultItem(CharacterSlotType slot) {
    if (IsEditable()) Equip(*EquipmentInventory().GetDefaultItem(m_character->DBID, slot), *GetSlot(slot));
}

/// Characters on trial keep their own equipment.
bool ArsenalCharacterSubpanel::RejectIfTrial(const HeroRef& hero) const {
    if (hero->IsTrial()) Boards().ShowMessage(UIMessageBoardType::CannotEquipTrialCharacter);
    return hero->IsTrial();
}

void ArsenalCharacterSubpanel::Equip(const EquipmentItemDesc& item, const ArsenalEquipmentSlot& slot) {
    if (RejectIfTrial(m_character)) return;
    slot.ShowChange(item);
    PlayerActions::EquipItem(*m_character, item, slot.Slot());
    // Another item may be in the selected row now.
    if (const auto list = engine::As<IEquipmentList>(OtherSubpanel())) list->ResetSelection(/*onlySecond*/ false);
}

void ArsenalCharacterSubpanel::Unequip(ArsenalEquipmentSlot& slot) {
    if (!IsEditable()) return;
    if (!EquipmentInventory().HasAvailableSlot()) return Boards().ShowMessage(UIMessageBoardType::ClearEquipmentSlot);
    SetDefaultItem(slot.Slot());
    SlotSelected(slot);
}

void ArsenalCharacterSubpanel::SwapItem(const ArsenalEquipmentSlot& slot, const HeroRef& other,
                                        CharacterSlotType otherSlot, const ArsenalEquipmentSlot* otherSlotView) {
    if (!IsEditable() || !other || RejectIfTrial(m_character) || RejectIfTrial(other)) return;
    if (otherSlotView) otherSlotView->ShowChange(*slot.Item());
    slot.ShowChange(*EquipmentInventory().GetSwappedItem(*m_character, slot.Slot(), *other, otherSlot));
    PlayerActions::SwapItems(*m_character, *other, slot.Slot(), otherSlot);
}

// ---- Selection

// The slot that the player has chosen is "first selected". Slots that fit the item chosen in the other half of the
// screen are "second selected".

void ArsenalCharacterSubpanel::SlotSelected(ArsenalEquipmentSlot& chosen) {
    m_currentSlot = chosen;
    for (const Slot& slot : m_slots) slot->ResetSelection();
    chosen.SetFirstSelected();
    MarkFittingItems();
}

/// Marks the items that fit the selected slot.
void ArsenalCharacterSubpanel::MarkFittingItems() const {
    if (const auto list = engine::As<IEquipmentList>(OtherSubpanel()); list && m_currentSlot)
        list->SlotSelected(ToCharacterViewType(CharacterInfo().CharacterType()), m_currentSlot->Slot());
}

void ArsenalCharacterSubpanel::SlotUnselected() {
    const Slot previousSlot = std::exchange(m_currentSlot, nullptr);
    if (!previousSlot) return;
    previousSlot->ResetSelection();
    if (const auto list = engine::As<IEquipmentList>(OtherSubpanel())) list->ResetSelection(/*onlySecond*/ true);
}

void ArsenalCharacterSubpanel::ResetSelection() {
    VillageBuildingSubpanel::ResetSelection();
    m_currentSlot = nullptr;
    for (const Slot& slot : m_slots)
        if (slot->IsFirstSelected()) slot->ResetSelection();
}

void ArsenalCharacterSubpanel::OnSelectedItemChanged(const Equipment& item) {
    m_currentSlot = nullptr;
    for (const Slot& slot : m_slots) {
        slot->ResetSelection();
        if (item && IsEditable() && EquipmentInventory().CanEquipItem(*m_character, *item, slot->Slot()))
            slot->SetSecondSelected();
    }
}

void ArsenalCharacterSubpanel::ResetSecondSelection() {
    for (const Slot& slot : m_slots)
        if (slot->IsSecondSelected()) slot->ResetSelection();
}

void ArsenalCharacterSubpanel::OnOtherSubpanelShown(Subpanel& other) {
    VillageBuildingSubpanel::OnOtherSubpanelShown(other);
    if (!IsVisible(State())) return;
    if (dynamic_cast<const ArsenalCharacterSubpanel*>(&other)) Refresh();
    if (dynamic_cast<const IEquipmentList*>(&other))
        MarkFittingItems();
    else
        ResetSecondSelection();
}

// ---- Renaming

void ArsenalCharacterSubpanel::OnRenameCharacterClick() {
    if (m_character) AskForName(TextProvider::GetCharacterName(*m_character));
}

void ArsenalCharacterSubpanel::AskForName(const std::string& startName) {
    constexpr bool RenamesPlayer = false;
    const int32_t maxLength = Balance().GeneralSettings->MaxCharacterNameLength;
    // The last argument is for the board's text, which mentions the maximum length.
    Boards().ShowMessage(UIMessageBoardType::RenameCharacter,
                         {.FirstButtonCallback = Method<&ArsenalCharacterSubpanel::Rename>(this),
                          .Args = {startName, maxLength, RenamesPlayer, maxLength}});
}

void ArsenalCharacterSubpanel::Rename() {
    const std::string name = dynamic_cast<const ZRRenameCharacterMessageBoard&>(*Boards().CurrentMessage()).Text();
    Boards().HidePanel();
    if (ObsceneCensorManager::Instance().HasBadWords(name))
        return Boards().ShowMessage(UIMessageBoardType::WrongCharacterName);
    if (m_character && name != TextProvider::GetCharacterName(*m_character))
        PlayerActions::RenameCharacter(m_character->DBID, name);
}

void ArsenalCharacterSubpanel::OnCharacterRenamed(CharacterDesc& hero, const std::string& name, TextMessage error) {
    if (!m_character || hero.DBID != m_character->DBID) return;
    if (error == TextMessage::None) return m_avatar->SetCharacter(hero, /*isOtherPlayer*/ false);
    if (error != TextMessage::WrongCharacterName) return;
    const auto askAgain = [self = engine::Handle(*this), name] {
        Boards().HidePanel();
        if (self) self->AskForName(name);
    };
    Boards().ShowMessage(UIMessageBoardType::WrongCharacterName, askAgain);
}

// ---- Dismissal

void ArsenalCharacterSubpanel::OnFireCharacterClick() {
    if (!m_character || !m_fireButton->IsActive()) return;
    const Arsenal& arsenal = Village().Arsenal();
    if (!arsenal.CanRemoveCharacter(m_character->DBID))
        return Boards().ShowMessage(UIMessageBoardType::CannotFireCharacter,
                                    {.Args = {Balance().GeneralSettings->MinCharactersCountToFire}});
    if (CallIfRegistered(&IBattleSearch::IsAnyControllerInProcess) && !arsenal.IsDrakkarReadyWithout(m_character->DBID))
        return Boards().ShowMessage(UIMessageBoardType::NoCharactersForStartBattle);
    const auto fire = [id = m_character->DBID] {
        Boards().HidePanel();
        PlayerActions::RemoveCharacter(id);
    };
    Boards().ShowMessage(UIMessageBoardType::FireCharacter,
                         {.FirstButtonCallback = fire, .Args = {TextProvider::GetCharacterName(*m_character)}});
}

void ArsenalCharacterSubpanel::OnCharacterRemoved(int32_t id) {
    if (m_character && m_character->DBID == id) OnBackClick();
}

void ArsenalCharacterSubpanel::OnBackClick() {
    if (HasOpenSource(OpenSourceType::Statistics)) {
        Container()->ShowArsenalOtherCharacters(m_shownPlayer, m_isOtherPlayer);
        return Container()->ShowPlayerStatisticsSubpanel();
    }
    if (IsStatsTab() || !IsHired()) Container()->ShowActiveTab(Opposite(PanelSide()));
    Container()->ShowActiveTab(PanelSide());
}

// ---- Level limit

void ArsenalCharacterSubpanel::OnMaxLevelInfoButtonClick() {
    Boards().ShowMessage(UIMessageBoardType::CharacterRankMaxed);
}

void ArsenalCharacterSubpanel::OnLevelLimitInfoButtonClick() {
    if (m_character && RejectIfTrial(m_character)) return; // the button is next to "Only visiting"
    if (PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Shipyard))
        return Boards().ShowMessage(UIMessageBoardType::CannotUpgradeCharacter,
                                    {.FirstButtonCallback =
                                         [] {
                                             Boards().HidePanel();
                                             VillageSubpanels::OpenIn(VillageBuildingType::Shipyard, [](auto& halves) {
                                                 halves.ShowStartShipyard(ShipyardPanelState::Drakkar);
                                             });
                                         },
                                     .Args = {m_shipyardIcon}});
    Boards().ShowMessage(UIMessageBoardType::DrakkarNotAvailable,
                         {.FirstButtonCallback =
                              [] {
                                  Boards().HidePanel();
                                  BuildingPanel::Leave([] { SubpanelsContainer::Open(PanelType::DailyTasksPanel); });
                              },
                          .Args = {m_tasksIcon}});
}
