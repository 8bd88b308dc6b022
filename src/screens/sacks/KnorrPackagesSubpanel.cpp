/*
 * Lets the player pick a type and number of sacks and follows their opening on the stage of
 * KnorrSacksUnpackingController. ShowSackSelection sets up the state before opening;
 * EventSackUnpackingStarted and EventSackEmptied lead to the open and the finished state, and the
 * done button leads back or closes the panel. m_isUnpack marks the open state, in which new sack
 * counts update the badges but leave the chooser alone. The selected tab determines the sack type,
 * so changing the tab also replaces the sack on the stage.
 */
#include "screens/sacks/KnorrPackagesSubpanel.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/SubpanelsContainer.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/session/TutorialController.h"

DESCRIBE(KnorrPackagesSubpanel, Base<VillagePanel>, m_sacksUnpackingController, m_toggleGroup,
         m_materialsSacksCornerCountLabel, m_runesSacksCornerCountLabel, m_unpackingInProgressDummy,
         m_unpackingFinishedDummy, m_blackoutDummy, m_selectSackToUnpackLabel, m_noAvailableSacksLabel, m_chooser,
         m_addButton, m_subtractButton, m_unpackAllButton, m_doneButton, m_unpackingCountLabel, m_gamepadPanel)

static constexpr int32_t MaterialsTab = 0, RunesTab = 1;

static std::string CountText(const char* text, int32_t count) {
    return StringExt::SetMessageArgs(StringExt::Translate(text), count);
}

static void ShowBadge(ZRText& label, int32_t count) {
    label.SetText(CountText("lbl_count", count));
    // Hides the parent and not just the label, so that nothing of the badge remains when there are
    // no sacks.
    label.GetObject().Parent()->SetActive(count > 0);
}

void KnorrPackagesSubpanel::OnInit() {
    Knorr& knorr = Buildings().Knorr();
    const auto refresh = [this](Knorr&) { RefreshPackagesInfo(); };
    m_subscriptions.Add(knorr.EventMaterialsSacksCountChanged, refresh);
    m_subscriptions.Add(knorr.EventRunesSacksCountChanged, refresh);
    m_subscriptions.Add(m_toggleGroup->EventSelectedToggleChange, [this](const auto&) { OnTabToggled(); });
    m_subscriptions.Add(m_chooser->EventOnCountChanged, [this](int32_t) { OnCountChanged(); });
    m_subscriptions.Add(m_unpackAllButton->EventClick, Method<&KnorrPackagesSubpanel::OnUnpackAllButtonClick>(this));
    m_subscriptions.Add(m_doneButton->EventClick, Method<&KnorrPackagesSubpanel::OnDoneButtonClick>(this));
    auto& scene = *m_sacksUnpackingController;
    m_subscriptions.Add(scene.EventSackUnpackingStarted, Method<&KnorrPackagesSubpanel::OnSackUnpackingStarted>(this));
    m_subscriptions.Add(scene.EventSackEmptied, Method<&KnorrPackagesSubpanel::OnSackEmptied>(this));
}

static bool HasShrine() { return PlayerTutorial().IsBuildingAvailable(VillageBuildingType::Shrine); }

/// Prefers a tab with sacks. Rune sacks can't be opened before the player has a shrine.
int32_t KnorrPackagesSubpanel::FindTabWithSacks() const {
    const Knorr& knorr = Buildings().Knorr();
    if (knorr.MaterialsSackCount() > 0 || !HasShrine()) return MaterialsTab;
    // With no sacks of either type, the selected tab stays. OnDoneButtonClick relies on this: an
    // unchanged index tells it to close the panel.
    return knorr.RunesSackCount() > 0 ? RunesTab : m_toggleGroup->SelectedIndex();
}

void KnorrPackagesSubpanel::Show() {
    VillagePanel::Show();
    m_toggleGroup->SetSelectedIndex(FindTabWithSacks());
    if (SacksCount() > 0) m_gamepadPanel->SelectIn(m_unpackAllButton->GetObject());
}

void KnorrPackagesSubpanel::ShowRunes() {
    // While a sack is open the tab must stay, because OnTabToggled would remove the sack and its
    // cards from the stage.
    if (HasShrine() && Buildings().Knorr().RunesSackCount() > 0 && !m_isUnpack)
        m_toggleGroup->SetSelectedIndex(RunesTab);
}

void KnorrPackagesSubpanel::ExternalHide() { SubpanelsContainer::Close(); }

CraftingResourceType KnorrPackagesSubpanel::Type() const {
    return m_toggleGroup->SelectedIndex() == RunesTab ? CraftingResourceType::Rune : CraftingResourceType::Material;
}
int32_t KnorrPackagesSubpanel::SacksCount() const {
    const Knorr& knorr = Buildings().Knorr();
    return Type() == CraftingResourceType::Rune ? knorr.RunesSackCount() : knorr.MaterialsSackCount();
}

// ---- Before opening

void KnorrPackagesSubpanel::OnTabToggled() {
    if (SacksCount() > 0)
        m_sacksUnpackingController->PlaceCenterSack(Type());
    else
        m_sacksUnpackingController->ClearSubscene();
    ShowSackSelection();
}

void KnorrPackagesSubpanel::ShowSackSelection() {
    const bool hasSacks = SacksCount() > 0;
    // Reset before RefreshPackagesInfo below, which skips the chooser while m_isUnpack is set.
    m_isUnpack = m_isUnpackAll = false;
    m_unpackingInProgressDummy->SetActive(hasSacks);
    m_unpackingFinishedDummy->SetActive(false);
    m_blackoutDummy->SetActive(false);
    m_selectSackToUnpackLabel->SetActive(hasSacks);
    m_noAvailableSacksLabel->SetActive(!hasSacks);
    // Rune sacks that wait for a shrine get their own text, so that the player isn't told there
    // are none.
    const bool isRuneWaiting = !HasShrine() && Buildings().Knorr().RunesSackCount() > 0;
    m_noAvailableSacksLabel->Get<ZRText>()->SetText(
        StringExt::Translate(isRuneWaiting ? "lbl_rune_sacks_wait" : "lbl_no_sacks"));
    m_chooser->GetObject().SetActive(true);
    m_unpackAllButton->GetObject().SetActive(true);
    // Starts again with one sack. No notification is needed, since RefreshPackagesInfo calls
    // OnCountChanged itself.
    m_chooser->SetCount(1, SacksCount(), /*notify*/ false);
    RefreshPackagesInfo();
}

void KnorrPackagesSubpanel::RefreshPackagesInfo() {
    const Knorr& knorr = Buildings().Knorr();
    ShowBadge(*m_materialsSacksCornerCountLabel, knorr.MaterialsSackCount());
    ShowBadge(*m_runesSacksCornerCountLabel, knorr.RunesSackCount());
    // The counts can change while a sack is open. Going on would overwrite m_unpackingCountLabel,
    // which has its text from OnSackUnpackingStarted at that time.
    if (m_isUnpack) return;
    m_chooser->SetCount(m_chooser->Count(), SacksCount(), /*notify*/ false);
    OnCountChanged();
}

/// Keeps at least one sack selected while there are any.
void KnorrPackagesSubpanel::OnCountChanged() {
    // A notification would raise EventOnCountChanged and so call this method from within itself.
    if (m_chooser->Count() == 0) m_chooser->UpdateCount(1, /*notify*/ false);
    // With 3 sacks, a count of 1 shows just the add button, 2 shows both, and 3 just the subtract
    // button. With a single sack, neither is shown.
    m_addButton->SetActive(m_chooser->Count() < m_chooser->MaxCount());
    m_subtractButton->SetActive(m_chooser->Count() > 1);
    m_unpackingCountLabel->SetText(CountText("lbl_open_bags", m_chooser->Count()));
}

// ---- Opening

/// Moves the gamepad to the tabs, because the button disappears and one of the flying cards would be selected instead.
void KnorrPackagesSubpanel::OnUnpackAllButtonClick() {
    m_gamepadPanel->SelectItem(m_gamepadPanel->GetStartSelectableItem());
    // Set before the call, so that OnSackUnpackingStarted already finds it when it decides whether
    // to hide the button. If the sack is open, the count has no effect: the rest of its contents
    // comes out.
    m_isUnpackAll = true;
    m_sacksUnpackingController->UnpackEntireSack(m_chooser->Count());
}

/// If the player tapped the sack, m_unpackAllButton now takes out its remaining contents at once. If they pressed the
/// button instead, it is hidden.
void KnorrPackagesSubpanel::OnSackUnpackingStarted() {
    m_isUnpack = true;
    m_blackoutDummy->SetActive(true);
    m_selectSackToUnpackLabel->SetActive(false);
    m_noAvailableSacksLabel->SetActive(false);
    m_unpackingInProgressDummy->SetActive(true);
    m_chooser->GetObject().SetActive(false);
    m_unpackAllButton->GetObject().SetActive(!m_isUnpackAll);
    m_unpackingCountLabel->SetText(m_isUnpackAll ? "" : StringExt::Translate("lbl_unpack_all"));
}

void KnorrPackagesSubpanel::OnSackEmptied() {
    // Cleared before RefreshPackagesInfo, so that the chooser gets the number of sacks that are
    // left.
    m_isUnpack = false;
    m_unpackingInProgressDummy->SetActive(false);
    m_unpackingFinishedDummy->SetActive(true);
    m_gamepadPanel->SelectIn(*m_unpackingFinishedDummy);
    RefreshPackagesInfo();
}

/// After the last sack, switches to the other type of sacks or closes the panel.
void KnorrPackagesSubpanel::OnDoneButtonClick() {
    if (SacksCount() > 0) {
        m_sacksUnpackingController->UnpackNextSack(Type()); // brings the sack, but doesn't open it yet
        return ShowSackSelection();
    }
    m_sacksUnpackingController->ClearSubscene();
    // Resets the flags and hides the finished view before the tab changes or the panel closes.
    ShowSackSelection();
    // On the materials tab, with a shrine and 2 rune sacks left, next is RunesTab, and
    // OnTabToggled brings the rune sack. Without a shrine, next is MaterialsTab again, so the
    // panel closes in spite of the rune sacks.
    if (const int32_t next = FindTabWithSacks(); next != m_toggleGroup->SelectedIndex())
        m_toggleGroup->SetSelectedIndex(next);
    else
        ExternalHide();
}
