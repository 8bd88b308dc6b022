/*
 * Runs the trader's building screen, whose buttons open the supplies panel on a chosen tab, or the
 * exchange. First visits to the materials, runes and cards stores are kept as flags in the
 * profile's settings, and ShowHelp reads two of them to place its help marks. The mark for new
 * cards follows events between Show and Hide. A separate badge compares the game time with a
 * refresh time from the same settings.
 */
#include "screens/trader/KnorrPanel.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/battle/session/HostLog.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/CardActions.h"
#include "client/village/actions/RewardActions.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "services/adverts/IAdverts.h"
#include "ui/screens/PanelType.h"
#include "village/session/GameTime.h"

DESCRIBE(KnorrPanel, Base<BuildingPanel>, m_materialsButton, m_runesButton, m_cardsButton, m_cardsAttention,
         m_materialsHelp, m_runesHelp, OPERATION(OnMaterialsClick), OPERATION(OnRunesClick), OPERATION(OnCardsClick),
         OPERATION(OnRingsClick), OPERATION(OnAmmunitionClick), OPERATION(OnExchangeClick))
DESCRIBE(KnorrAssortmentNotifier, Base<UIBehaviourBase>, _dummy, _knorrAssortmentType)

static MiscSettings& TraderSettings() { return Profile::Instance().MiscSettings; }

// ---- Content

void KnorrPanel::Show() {
    BuildingPanel::Show();
    ShowHelp();
    if (BX::Core::SingletonManual<IAdverts>::Instance()) PlayerActions::ViewStoreAdverts();
    m_cardsAttention->SetActive(!PlayerActions::HasViewedNewCards());
    // The line above sets the mark from the current state, and these handlers keep it up to date
    // while the panel is open. Hide clears them, so showing the panel again doesn't leave two
    // handlers for one event.
    m_shownSubscriptions.Add(PlayerEvents().EventCardStoreUpdate,
                             [this](const auto&) { m_cardsAttention->SetActive(true); });
    m_shownSubscriptions.Add(PlayerEvents().EventShowCardStore, [this] { m_cardsAttention->SetActive(false); });
}
void KnorrPanel::Hide() {
    m_shownSubscriptions.Clear();
    BuildingPanel::Hide();
}

/// Marks a store until the player has opened it, or the tutorial has unlocked the button of the next store.
void KnorrPanel::ShowHelp() const {
    m_materialsHelp->SetActive(!TraderSettings().IsKnorrMaterialsOpened && !m_runesButton->IsActiveInHierarchy());
    m_runesHelp->SetActive(!TraderSettings().IsKnorrRunesOpened && !m_cardsButton->IsActiveInHierarchy());
}

// ---- Navigation

static void ShowSuppliesPanel(KnorrPanelState state) {
    VillageSubpanels::Open([state](VillageSubpanels& subpanels) { subpanels.ShowStartKnorr(state); });
}
static void RememberVisit(bool MiscSettings::*isOpened, const char* store) {
    // The exchange sets the flag and yields its old value. The first visit finds false and sends
    // the log event; later visits find true and send nothing.
    if (!std::exchange(TraderSettings().*isOpened, true))
        HostLog::SendLogEventToHost("knorr_button_click", {{"type", store}});
}

void KnorrPanel::OnMaterialsClick() {
    ShowSuppliesPanel(KnorrPanelState::Materials);
    RememberVisit(&MiscSettings::IsKnorrMaterialsOpened, "Materials");
    // Must follow RememberVisit, which sets the flag that ShowHelp reads. In the other order the
    // mark would stay until the next call.
    ShowHelp();
}
void KnorrPanel::OnRunesClick() {
    ShowSuppliesPanel(KnorrPanelState::Runes);
    RememberVisit(&MiscSettings::IsKnorrRunesOpened, "Runes");
    ShowHelp();
}
// No ShowHelp here, as it doesn't depend on the cards flag.
void KnorrPanel::OnCardsClick() {
    ShowSuppliesPanel(KnorrPanelState::Cards);
    RememberVisit(&MiscSettings::IsKnorrCardsOpened, "Cards");
}
void KnorrPanel::OnRingsClick() { ShowSuppliesPanel(KnorrPanelState::Rings); }
void KnorrPanel::OnAmmunitionClick() { ShowSuppliesPanel(KnorrPanelState::Ammunition); }
void KnorrPanel::OnExchangeClick() { SubpanelsContainer::Open(PanelType::KnorrExchangePanel); }

// ---- Badge

void KnorrAssortmentNotifier::OnInit() {
    // The event reports later changes, so the badge is also worked out once at the start.
    m_subscriptions.Add(TraderSettings().EventOnKnorrAssortmentInfoUpdated,
                        Method<&KnorrAssortmentNotifier::UpdateNotification>(this));
    UpdateNotification();
}
/// In spite of its name, `...LastRefresh` is the time of the first refresh after the player last saw the goods.
void KnorrAssortmentNotifier::UpdateNotification() {
    // The comparison is strict: with a refresh time of 500, the badge is hidden at 500 and shown
    // at 501.
    _dummy->SetActive(GameTime() > (_knorrAssortmentType == KnorrAssortmentType::Ammunition
                                        ? TraderSettings().KnorrEquipmentAssortmentLastRefresh
                                        : TraderSettings().KnorrGlyphsAssortmentLastRefresh));
}
