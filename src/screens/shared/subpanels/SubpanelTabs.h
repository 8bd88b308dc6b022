#pragma once

#include "screens/shared/subpanels/Subpanels.h"
#include "ui/toggles/UIToggleBehaviour.h"

// The tabs above the halves of VillageSubpanels.

/// A tab in the great hall that opens a half. Must be on the same object as a UITabBehaviour.
class ArsenalTab final : public UIBehaviourBase {
public:
    void OnInit() override;
    ::SubpanelType SubpanelType() const noexcept { return _subpanelType; }
    void Open() const;
    RECORD(ArsenalTab)

private:
    void OnAppearStart() override { UpdateMark(); }
    void UpdateMark();

    ::PanelSide _panelSide{};
    ::SubpanelType _subpanelType{};
    engine::Handle<engine::SceneObject> m_mark; // shown if the player can improve the ship's crew; only on one tab
};

/// A store of the trader.
class KnorrTabBehaviour final : public UIToggleBehaviour {
public:
    KnorrPanelState State() const noexcept { return _state; }
    RECORD(KnorrTabBehaviour)

private:
    KnorrPanelState _state{};
};

/// A page of the player's profile.
class ProfileTabBehaviour final : public UIToggleBehaviour {
public:
    ProfileTabType Type() const noexcept { return _type; }
    RECORD(ProfileTabBehaviour)

private:
    ProfileTabType _type{};
};
