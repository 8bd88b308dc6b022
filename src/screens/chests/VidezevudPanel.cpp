/*
 * Runs the building where the player opens chests and sees the remaining premium time. The panel
 * refreshes the bubble on entry and when the chests or the premium status change, and it sends
 * taps on the carousel to the same handler as the open button. That handler asks through a message
 * board to open the first ready chest, has it collected and animates the contents to the header.
 * The open button follows the same chest event, so both displays are drawn from the village's
 * current data.
 */
#include "screens/chests/VidezevudPanel.h"

#include "app/texts/StringExt.h"
#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/BuildingActions.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/HeaderPanel.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"
#include "village/buildings/Videzevud.h"

DESCRIBE(PremiumTimeBubbleBehaviour, Base<UIBehaviourBase>, m_premiumTimeTimer, m_premiumActiveDummy,
         m_premiumNotActiveDummy, m_premiumVIPModifierDummy, m_premiumPercentLabel, m_premiumPercentVipLabel,
         m_valorBonusLabel, m_silverBonusLabel, m_vipModifierLabel)
DESCRIBE(ChestsPanelOpenButton, Base<UIBehaviourBase>, m_remainingChestText, m_updateChestsTimeLeftTimer,
         m_sackPrototype)
DESCRIBE(VidezevudPanel, Base<BuildingPanel>, m_premiumTimeBubble, m_chests, m_openButton,
         OPERATION(OnDonateButtonClick))

// ---- Premium time

void PremiumTimeBubbleBehaviour::OnInit() {
    // The title and its bonus are looked up by these points, so a change can alter the
    // percentages.
    m_subscriptions.Add(Village().EventVIPPointsChanged, [this](int32_t) { UpdateBubble(); });
}

/// Rounds half to even.
static int32_t PercentOf(float fraction) { return int32_t(std::nearbyint(fraction * 100)); }

void PremiumTimeBubbleBehaviour::UpdateBubble() const {
    const auto& village = Village();
    const bool isPremium = village.IsPremiumAccount();
    m_premiumActiveDummy->SetActive(isPremium);
    m_premiumNotActiveDummy->SetActive(!isPremium);
    if (isPremium) m_premiumTimeTimer->SetFinishTime(village.PremiumAccountEndTime());

    // A modifier of 0.125 gives 12 and one of 0.375 gives 38, because halves go to the even
    // number.
    const int32_t titleBonus = PercentOf(Balance().GetVIPStatusDescByVIPPoints(village.VIPPoints())->PremiumModifier);
    const auto title = Balance().GetVIPStatusByVIPPoints(village.VIPPoints());
    const bool hasTitle = title != ZR_Core::VIPStatus::Karl; // everybody starts as a Karl
    m_premiumVIPModifierDummy->SetActive(hasTitle);
    m_premiumPercentVipLabel->GetObject().SetActive(hasTitle);
    m_premiumPercentLabel->GetObject().SetActive(!hasTitle);

    m_valorBonusLabel->SetText(StringExt::Translate("lbl_valor_premium_bonus"));
    m_silverBonusLabel->SetText(StringExt::Translate("lbl_silver_premium_bonus"));
    // The valor modifier is a factor: 1.5 gives 50, and with a title bonus of 10 the text is
    // "60%". Both parts are rounded before they are added, so the sum agrees with the bonus named
    // in the title's line.
    const std::string percent =
        base::ToText(PercentOf(Balance().GeneralSettings->PremiumValorModifier - 1) + titleBonus) + "%";
    // Both labels get the same text, since only one of them is active at a time.
    m_premiumPercentLabel->SetText(percent);
    m_premiumPercentVipLabel->SetText(percent);
    m_vipModifierLabel->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_premium_modifier_with_vip"),
                                                          titleBonus, TextProvider::GetVIPStatusTitle(title)));
}

// ---- Chests

void ChestsPanelOpenButton::OnInit() {
    m_subscriptions.Add(Village().Videzevud().EventChestsStateUpdated, Method<&ChestsPanelOpenButton::RefreshUI>(this));
    m_subscriptions.Add(Control()->EventClick, Method<&ChestsPanelOpenButton::OnOpenButtonClick>(this));
    // The event reports only later changes, so the first state is set here.
    RefreshUI();
}

void ChestsPanelOpenButton::RefreshUI() const {
    const Videzevud& offerings = Village().Videzevud();
    // One ready chest is enough for the first state, even if others are still locked. All count as
    // opened only if none is ready and none is locked.
    const bool isReady = offerings.AllChests().Exists(CanOpen), areAllOpened = !isReady && !offerings.HasLockedChests();
    // The current state is compared first, so a refresh that changes nothing doesn't lock or
    // unlock the button again.
    if (Control()->IsOn() != isReady) SetLocked(/*control*/ GetObject(), /*widget*/ GetObject(), !isReady);
    m_remainingChestText->GetObject().SetActive(!areAllOpened);
    m_updateChestsTimeLeftTimer->GetObject().SetActive(areAllOpened);
    if (areAllOpened) return m_updateChestsTimeLeftTimer->SetFinishTime(offerings.VidezevudOfferingsFinishTime());
    // If no chest is ready here, at least one is locked, so there is a next one to count the
    // points for.
    m_remainingChestText->SetText(
        isReady ? StringExt::Translate("videzevud_chest_ready")
                : StringExt::SetMessageArgs(StringExt::Translate("videzevud_chest_points_until_unlocked_format"),
                                            offerings.PointsUntilNextUnlocked()));
}

/// Lets the player open the first chest that is ready and collect its contents.
static Duskel::Async::Task<> OpenFirstChest(engine::Handle<const ChestsPanelOpenButton> button) {
    const auto* const ready = Village().Videzevud().AllChests().Find(CanOpen);
    if (!ready) co_return;
    // A copy, because the pointer leads into the village's list, which may change while the player
    // decides.
    const VidezevudChest chest = *ready;
    // If the player declines, nothing is collected. The handle is tested after the wait because
    // the button may be gone by then.
    if (!co_await UIMessageBoard::Instance().AskAsync(UIMessageBoardType::ChestReward, {chest}) || !button) co_return;
    // The lambdas capture by value, so they don't depend on this coroutine's variables if they run
    // after it has ended.
    PanelExtentions::DoOnceAsync(
        *button->Panel(), [=] { return PlayerActions::CollectChest(chest.Level); },
        [=] { button->FlyRewardsToHeader(chest); });
}

// The panel also calls this for a tap on the carousel, so the chest that opens is the first ready
// one and not necessarily the one that was tapped.
void ChestsPanelOpenButton::OnOpenButtonClick() const {
    PanelExtentions::RunQuietly([self = engine::Handle(*this)] { return OpenFirstChest(self); });
}

/// Animates the chest's contents to the header, unless it was too late to collect them.
void ChestsPanelOpenButton::FlyRewardsToHeader(const VidezevudChest& chest) const {
    HeaderPanel* const header = HeaderPanel::Current();
    // The village's list is searched because the parameter is a copy from before the collection
    // and still has the old state.
    const auto isTaken = [&](const VidezevudChest& one) { return one.Level == chest.Level && IsOpened(one); };
    if (!header || !Village().Videzevud().AllChests().Exists(isTaken)) return;
    BXDictionary<ResourceAnimationType, HeaderPanel::ObjectHandle> startPoints;
    if (chest.Silver > 0) startPoints.Add(ResourceAnimationType::Silver, GetObject());
    if (chest.Gold > 0) startPoints.Add(ResourceAnimationType::Gold, GetObject());
    // A chest with nothing but sacks gives no start points, so only the loop below runs for it.
    if (!startPoints.empty()) header->PlayRewardAnimations(startPoints);
    for (const auto& [type, count] : {std::pair(CraftingResourceType::Material, chest.MaterialsSackCount),
                                      {CraftingResourceType::Rune, chest.RunesSackCount}})
        if (count > 0) header->CreateMovingSack(*m_sackPrototype, GetObject(), type, count);
}

// ---- Building

void VidezevudPanel::OnInit() {
    BuildingPanel::OnInit();
    m_subscriptions.Add(m_chests->Carousel().EventItemClicked,
                        [this](BezierCurveItem&) { m_openButton->OnOpenButtonClick(); });
    Videzevud& offerings = Village().Videzevud();
    // The bubble itself listens only for changed points, so the panel passes on changes of the
    // chests and of the premium status.
    m_subscriptions.Add(offerings.EventChestsStateUpdated, [this] { m_premiumTimeBubble->UpdateBubble(); });
    m_subscriptions.Add(offerings.EventPremiumAccountStatusUpdated,
                        [this](bool, base::DateTime) { m_premiumTimeBubble->UpdateBubble(); });
}

void VidezevudPanel::Show() {
    BuildingPanel::Show();
    // The bubble's own OnInit doesn't fill it, so it needs this call before any event has arrived.
    m_premiumTimeBubble->UpdateBubble();
    MultiPlayerManager::Instance().SendLogEventToHost({"videzevud_building_entered"});
}

static void ShowChat(bool isShown) {
    if (auto* const header = HeaderPanel::Current()) header->ShowCommunicationsBar(isShown);
}
// The chat bar belongs to the header and not to this building, so it has to be shown and hidden
// separately, in step with the building's own objects.
void VidezevudPanel::ShowAllAnimatedObjects() {
    BuildingPanel::ShowAllAnimatedObjects();
    ShowChat(true);
}
void VidezevudPanel::HideAllAnimatedObjects() {
    BuildingPanel::HideAllAnimatedObjects();
    ShowChat(false);
}

// The store opens as a subpanel and closes through the same container after a purchase.
void VidezevudPanel::OnDonateButtonClick() { SubpanelsContainer::Open(PanelType::PremiumStorePanel); }
