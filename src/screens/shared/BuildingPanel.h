#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/VillagePanel.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "village/buildings/VillageBuilding.h"

/// What shows a building: its screen, and what opens there. Widgets of one are told when there is something new of it.
struct IBuildingPanel {
    virtual ~IBuildingPanel() = default;
    ActionNative<IBuildingPanel&> EventBuildingChanged;
    /// None where the player is in none.
    virtual base::Ptr<VillageBuilding> Building() const = 0;

    /// Into which the player has gone.
    static base::Ptr<VillageBuilding> SelectedBuilding();
};

/// The screen of a building. It is always that of the building that the player has gone into.
///
/// A building has this one until it gets its own. The templates of all begin with ui/village/building.
class BuildingPanel : public VillagePanel, public IBuildingPanel {
public:
    void Show() override;
    void Hide() override;

    base::Ptr<VillageBuilding> Building() const override { return SelectedBuilding(); }
    bool IsBuildingPanel() const override { return true; }
    /// The player stands in that building, whatever lies over its screen.
    static bool IsIn(VillageBuildingType building);
    /// Leads him there from wherever he is, and calls back with its screen. Nobody is called when he doesn't arrive.
    /// Where the tutorial hasn't led him yet, he only hears which task does.
    static void Enter(VillageBuildingType building, PanelContainer::OnShown then);
    /// Leads him out into the village, also from what lies over it.
    static void Leave(const std::function<void()>& then);
    /// Whether the village's header offers the next level here.
    virtual bool IsUpgradeHeaderAvailable() const { return false; }
    RECORD(BuildingPanel)

protected:
    virtual void OnBuildingChanged() { EventBuildingChanged.SafeInvoke(*this); }
    virtual void OnBuildingUpgradeStarted(VillageBuilding&) { OnBuildingChanged(); }
    virtual void OnBuildingUpgradeFinished(VillageBuilding&, bool) { OnBuildingChanged(); }

private:
    Subscriptions m_building; // to the one that it was shown for
};

// ---- Widgets

struct IBuildingComponent {
    virtual ~IBuildingComponent() = default;
    virtual ::IBuildingPanel* BuildingPanel() const = 0;
};

/// Follows the building whose panel it is on, as WidgetOfBuilding<UIScrollList>, for example. On other panels it
/// follows none.
template <class Widget> class WidgetOfBuilding : public Widget, public IBuildingComponent {
public:
    void OnInit() override {
        Widget::OnInit();
        SetOwner(*this->Panel());
        if (m_buildingPanel)
            this->m_subscriptions.Add(m_buildingPanel->EventBuildingChanged,
                                      Method<&WidgetOfBuilding::OnBuildingChanged>(this));
    }
    ::IBuildingPanel* BuildingPanel() const override { return m_buildingPanel; }

protected:
    virtual void SetOwner(Panel& panel) { m_buildingPanel = dynamic_cast<::IBuildingPanel*>(&panel); }
    /// Called also each time before the panel shows itself.
    virtual void OnBuildingChanged(IBuildingPanel&) {}

    ::IBuildingPanel* m_buildingPanel = nullptr;
};

/// A widget that makes no sense elsewhere: other panels throw std::bad_cast.
class BuildingComponent : public WidgetOfBuilding<UIBehaviourBase> {
public:
    RECORD(BuildingComponent)

protected:
    void SetOwner(::Panel& panel) override;
};

class BuildingComponentScrollItem : public WidgetOfBuilding<ZRScrollListItem> {
public:
    RECORD(BuildingComponentScrollItem)
};

/// The name of the building, and its level.
class BuildingPanelHeader final : public BuildingComponent {
public:
    RECORD(BuildingPanelHeader)

protected:
    void OnBuildingChanged(IBuildingPanel& panel) override;

private:
    engine::Handle<ZRText> m_nameLabel, m_levelLabel;
};

/// What the building looks like.
class BuildingPicture final : public BuildingComponent {
public:
    RECORD(BuildingPicture)

protected:
    void OnBuildingChanged(IBuildingPanel& panel) override;

private:
    engine::Handle<engine::Image> m_image;
};
