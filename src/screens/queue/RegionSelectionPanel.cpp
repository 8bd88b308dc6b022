/*
 * Lets the player choose the regions for battles, or leave the choice to the best available one,
 * and shows the ping of each region. The toggles act as a draft: LoadSettings fills them from the
 * stored settings, and only Apply writes them back. When the panel starts to hide, the draft is
 * loaded again, which drops unapplied changes. Toggle changes lead to OnToggled, which decides
 * which rows can be changed and which buttons are locked, while new pings update and reorder the
 * rows.
 */
#include "screens/queue/RegionSelectionPanel.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/lobby/BattleHostClustersController.h"
#include "client/village/PlayersVillage.h"
#include "engine/template/Instantiate.h"
#include "screens/shared/SubpanelsContainer.h"
#include "ui/touch/Control.h"
#include "ui/touch/Locks.h"

using Clusters = BattleHostClustersController;

DESCRIBE(RegionPingItem, Base<UIBehaviourBase>, _regionNameLabel, _regionPingLabel, _pingImage, _selectionToggle,
         _lowPingThreshold, _mediumPingThreshold, _lowPingColor, _mediumPingColor, _highPingColor, _lowPingSprite,
         _mediumPingSprite, _highPingSprite)
DESCRIBE(RegionSelectionPanel, Base<ZRPanel>, _regionItemPrototype, _regionContentContainer, _useBestRegionToggle,
         _pingButtonControl, _applyButtonControl, _cancelButtonControl)

// ---- Region

void RegionPingItem::UpdateRegion(const std::string& cluster, bool isSelected) {
    // The name has to be stored before UpdatePing, which uses it to look up the cached ping.
    m_clusterName = cluster;
    _regionNameLabel->SetText(StringExt::Translate(Clusters::NameTextId(cluster)));
    _selectionToggle->SetInitialToggleValue(isSelected);
    UpdatePing();
}

// Both thresholds are exclusive: with 50 and 100, a ping of 49 counts as low, 50 as medium and 100
// as high. The medium threshold must be above the low one, or the middle range is empty. The value
// is kept because the panel sorts the rows by it.
void RegionPingItem::UpdatePing() {
    m_clusterPing = Clusters::GetCachedPing(m_clusterName);
    const auto show = [&](const base::Ref<engine::Sprite>& picture, engine::Color color) {
        _pingImage->Sprite = picture;
        _regionPingLabel->SetStyleColor(color);
    };
    if (m_clusterPing < _lowPingThreshold)
        show(_lowPingSprite, _lowPingColor);
    else if (m_clusterPing < _mediumPingThreshold)
        show(_mediumPingSprite, _mediumPingColor);
    else
        show(_highPingSprite, _highPingColor);
    _regionPingLabel->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_ping_format"), m_clusterPing));
}

void RegionPingItem::ModifyInteractableState(bool isOn) {
    _selectionToggle->SetIsEnabled(isOn);
    SetGrey(GetObject(), !isOn);
}

// ---- Selection

void RegionSelectionPanel::OnInit() {
    m_subscriptions.Add(_useBestRegionToggle->EventToggleStateChanged, [this](bool, auto&) { OnBestRegionToggled(); });
    m_subscriptions.Add(_pingButtonControl->EventClick, Method<&RegionSelectionPanel::RefreshPings>(this));
    m_subscriptions.Add(_applyButtonControl->EventClick, Method<&RegionSelectionPanel::Apply>(this));
    m_subscriptions.Add(_cancelButtonControl->EventClick, Method<&RegionSelectionPanel::Close>(this));
    m_subscriptions.Add(EventHideStart,
                        Method<&RegionSelectionPanel::LoadSettings>(this)); // discards changes that weren't applied
    Clusters& clusters = BattleHostClusters();
    m_subscriptions.Add(clusters.EventPingsRefreshed, Method<&RegionSelectionPanel::OnPingsRefreshed>(this));
    _availableRegionItems.Clear();
    for (const std::string& cluster : clusters.AvailableBattleHosts()) AddRegion(cluster);
    // The rows must exist by now, since this sets their toggles. The call after it puts them in
    // their first order by ping.
    LoadSettings();
    OnPingsRefreshed();
}

void RegionSelectionPanel::AddRegion(const std::string& cluster) {
    engine::SceneObject& row = engine::Instantiate(*_regionItemPrototype, {.Parent = _regionContentContainer});
    AddBehaviours(row);
    const auto region = row.Get<RegionPingItem>();
    region->UpdateRegion(cluster, Clusters::IsClusterSelected(cluster));
    // Subscribing after UpdateRegion keeps the row's initial value from reaching OnToggled while
    // the list is still being built.
    m_subscriptions.Add(region->SelectionToggle().EventToggleStateChanged, [this](bool, auto&) { OnToggled(); });
    _availableRegionItems.Add(region);
}

void RegionSelectionPanel::LoadSettings() {
    _useBestRegionToggle->SetInitialToggleValue(Clusters::UseBestAvailableCluster());
    for (const auto& region : _availableRegionItems)
        region->SelectionToggle().SetInitialToggleValue(Clusters::IsClusterSelected(region->ClusterName()));
    // Called directly so that the row states and the buttons match the loaded values, whether or
    // not a toggle has changed.
    OnToggled();
}

// Counts the toggles as they are on the screen, including changes that haven't been applied.
int32_t RegionSelectionPanel::ChosenCount() const {
    return int32_t(std::ranges::count_if(_availableRegionItems,
                                         [](const auto& region) { return region->SelectionToggle().Toggled(); }));
}

void RegionSelectionPanel::OnBestRegionToggled() {
    // Choosing the best region and choosing single regions exclude each other. Inverting would
    // switch on a region that is off, so only the selected ones are inverted. When the option is
    // turned off, nothing is restored, but OnToggled below makes the rows available again.
    if (_useBestRegionToggle->Toggled())
        for (const auto& region : _availableRegionItems)
            if (region->SelectionToggle().Toggled()) region->SelectionToggle().InvertToggleAnimated();
    OnToggled();
}

/// Selected regions can always be deselected.
void RegionSelectionPanel::OnToggled() {
    // If the maximum were 3, choosing a third region would lock the unselected rows, and
    // deselecting one would unlock them. With the best region on, unselected rows are locked
    // whatever the count.
    const bool canChooseMore = !_useBestRegionToggle->Toggled() && ChosenCount() < Clusters::MaxSelectedBattleHosts;
    for (const auto& region : _availableRegionItems)
        region->ModifyInteractableState(canChooseMore || region->SelectionToggle().Toggled());
    UpdateButtons();
}

// The pings have to be updated before sorting, because the sort reads the value stored in each
// row. A stable sort keeps regions with equal pings in their current order, so they don't swap
// places on a refresh.
void RegionSelectionPanel::OnPingsRefreshed() {
    for (const auto& region : _availableRegionItems) region->UpdatePing();
    std::ranges::stable_sort(_availableRegionItems, {}, [](const auto& region) { return region->ClusterPing(); });
    // Sorting changes only the list. The scene objects have to be moved as well for the new order
    // to appear on the screen.
    for (int32_t i = 0; i < _availableRegionItems.Count(); ++i)
        _availableRegionItems[i]->GetObject().SetSiblingIndex(i);
    UpdateButtons();
}

void RegionSelectionPanel::UpdateButtons() const {
    const auto update = [](const ButtonHandle& button, bool canBePressed) {
        SetLocked(/*control*/ button->GetObject(), /*widget*/ button->GetObject(), !canBePressed);
    };
    // Applying needs either the best region or at least one chosen region, so the button can't
    // store an empty choice.
    update(_applyButtonControl, _useBestRegionToggle->Toggled() || ChosenCount() > 0);
    update(_pingButtonControl, MultiPlayerManager::Instance().BattleHostsPings.ArePingsReady());
}

// ---- Buttons

void RegionSelectionPanel::RefreshPings() {
    MultiPlayerManager::Instance().BattleHostsPings.RepeatBattleHostPings();
    // Reads the readiness again right after the request, so the button locks if the pings are no
    // longer ready. OnPingsRefreshed updates it once more when new pings arrive.
    UpdateButtons();
}

// The settings must be written before Close: hiding the panel reloads the toggles from the stored
// settings, so closing first would lose the player's changes. Unselected regions are written too,
// which removes those that were deselected.
void RegionSelectionPanel::Apply() {
    Clusters::ModifyBestAvailableCluster(_useBestRegionToggle->Toggled());
    for (const auto& region : _availableRegionItems)
        Clusters::ModifyClusterSelection(region->ClusterName(), region->SelectionToggle().Toggled());
    Profile::Instance().SaveMiscSettings();
    Close();
}

// Also the handler of the cancel button. It needs no undo of its own, because the reload on
// EventHideStart restores the toggles.
void RegionSelectionPanel::Close() { SubpanelsContainer::Close(); }
