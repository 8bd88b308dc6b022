#pragma once

#include "engine/ui/Image.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/screens/ZRPanel.h"
#include "ui/texts/ZRText.h"
#include "ui/toggles/UISlideableToggleBehaviour.h"

/// A battle region, in other code a cluster, with its ping and whether the player has selected it.
class RegionPingItem final : public UIBehaviourBase {
public:
    void UpdateRegion(const std::string& cluster, bool isSelected);
    void UpdatePing();
    /// A disabled region is grey and can't be toggled.
    void ModifyInteractableState(bool isOn);

    ZR_Client::UI::Common::UISlideableToggleBehaviour& SelectionToggle() const { return *_selectionToggle; }
    int32_t ClusterPing() const noexcept { return m_clusterPing; }
    const std::string& ClusterName() const noexcept { return m_clusterName; }
    RECORD(RegionPingItem)

private:
    engine::Handle<ZRText> _regionNameLabel, _regionPingLabel;
    engine::Handle<engine::Image> _pingImage;
    engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour> _selectionToggle;
    // In milliseconds: the limits for a low and for a medium ping.
    int32_t _lowPingThreshold = 100, _mediumPingThreshold = 200;
    engine::Color _lowPingColor, _mediumPingColor, _highPingColor;
    base::Ref<engine::Sprite> _lowPingSprite, _mediumPingSprite, _highPingSprite;

    int32_t m_clusterPing = 0;
    std::string m_clusterName;
};

/// Lets the player select up to three regions for battles, or leave the choice to the game. Changes are lost unless
/// the player clicks the apply button.
class RegionSelectionPanel final : public ZRPanel {
public:
    void OnInit() override;
    RECORD(RegionSelectionPanel)

private:
    using ButtonHandle = engine::Handle<BX::Core::Engine::UILegacy::Control>;

    void AddRegion(const std::string& cluster);
    void LoadSettings();
    int32_t ChosenCount() const;
    void OnToggled();
    void OnBestRegionToggled();
    void OnPingsRefreshed();
    void UpdateButtons() const;

    void RefreshPings();
    void Apply();
    void Close();

    base::Ref<engine::SceneObject> _regionItemPrototype;
    engine::Handle<engine::SceneObject> _regionContentContainer;
    engine::Handle<ZR_Client::UI::Common::UISlideableToggleBehaviour> _useBestRegionToggle;
    ButtonHandle _pingButtonControl, _applyButtonControl, _cancelButtonControl;

    BXList<engine::Handle<RegionPingItem>> _availableRegionItems; // sorted by ping
};
