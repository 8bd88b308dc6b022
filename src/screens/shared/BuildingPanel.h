#pragma once

#include "engine/ui/Image.h"
#include "screens/shared/VillagePanel.h"
#include "ui/lists/ZRScrollListItem.h"
#include "ui/texts/ZRText.h"
#include "village/buildings/VillageBuilding.h"

/// A panel that belongs to a building: the building's own, or one that opens on top of it. Notifies its widgets when
/// the building changes.
struct IBuildingPanel {
    virtual ~IBuildingPanel() = default;
    ActionNative<IBuildingPanel&> EventBuildingChanged;
    /// Null if the player isn't in a building.
    virtual base::Ptr<VillageBuilding> Building() const = 0;

    /// The building that the player has entered.
    static base::Ptr<VillageBuilding> SelectedBuilding();
};

/// The panel of a building. It always shows the building that the player has entered.
///
/// Used directly for buildings without a panel class of their own. Most templates inherit from ui/village/building.
class BuildingPanel : public VillagePanel, public IBuildingPanel {
public:
    void Show() override;
    void Hide() override;

    base::Ptr<VillageBuilding> Building() const override { return SelectedBuilding(); }
    bool IsBuildingPanel() const override { return true; }
    /// True if the player is in this building, even if another screen covers its panel.
    static bool IsIn(VillageBuildingType building);
    /// Takes the player to the building from any screen, then calls `then` with its panel. If the player doesn't
    /// arrive, `then` isn't called. If the tutorial hasn't unlocked the building yet, shows the task that unlocks it.
    static void Enter(VillageBuildingType building, PanelContainer::OnShown then);
    /// Closes all screens on top of the village, then calls `then`.
    static void Leave(const std::function<void()>& then);
    /// True if the village's header offers the building's upgrade here.
    virtual bool IsUpgradeHeaderAvailable() const { return false; }
    RECORD(BuildingPanel)

protected:
    virtual void OnBuildingChanged() { EventBuildingChanged.SafeInvoke(*this); }
    virtual void OnBuildingUpgradeStarted(VillageBuilding&) { OnBuildingChanged(); }
    virtual void OnBuildingUpgradeFinished(VillageBuilding&, bool isUpgraded) { OnBuildingChanged(); }

private:
    Subscriptions m_buildingSubscriptions; // cleared when the panel is hidden
};

// ---- Widgets

struct IBuildingComponent {
    virtual ~IBuildingComponent() = default;
    virtual ::IBuildingPanel* BuildingPanel() const = 0;
};

/// A widget that follows the building of its panel, for example BuildingWidget<UIScrollList>. On panels that
/// aren't an IBuildingPanel, it behaves like its base class.
template <class Widget> class BuildingWidget : public Widget, public IBuildingComponent {
public:
    void OnInit() override {
        Widget::OnInit();
        SetOwner(*this->Panel());
        if (m_buildingPanel)
            this->m_subscriptions.Add(m_buildingPanel->EventBuildingChanged,
                                      Method<&BuildingWidget::OnBuildingChanged>(this));
    }
    ::IBuildingPanel* BuildingPanel() const override { return m_buildingPanel; }

protected:
    virtual void SetOwner(Panel& panel) { m_buildingPanel = dynamic_cast<::IBuildingPanel*>(&panel); }
    /// Also called each time before the panel is shown.
    virtual void OnBuildingChanged(IBuildingPanel&) {}

    ::IBuildingPanel* m_buildingPanel = nullptr;
};

/// A widget that can only be used on building panels. Throws std::bad_cast on others.
class BuildingComponent : public BuildingWidget<UIBehaviourBase> {
public:
    RECORD(BuildingComponent)

protected:
    void SetOwner(::Panel& panel) override;
};

class BuildingComponentScrollItem : public BuildingWidget<ZRScrollListItem> {
public:
    RECORD(BuildingComponentScrollItem)
};

/// The name and level of the building.
class BuildingPanelHeader final : public BuildingComponent {
public:
    RECORD(BuildingPanelHeader)

protected:
    void OnBuildingChanged(IBuildingPanel& panel) override;

private:
    engine::Handle<ZRText> m_nameLabel, m_levelLabel;
};

/// The picture of the building.
class BuildingPicture final : public BuildingComponent {
public:
    RECORD(BuildingPicture)

protected:
    void OnBuildingChanged(IBuildingPanel& panel) override;

private:
    engine::Handle<engine::Image> m_image;
};
