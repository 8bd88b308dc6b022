#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/screens/ZRPanelContainer.h"

/// The village's screens of types 500 to 599: VillageSubpanels, and others that lie over a building or the village. It
/// begins without one.
class SubpanelsContainer final : public ZRPanelContainer<SubpanelsContainer> {
public:
    ActionNative<> EventStartShow; ///< of a switch
    /// The end of a switch: what is shown now, or none, and whether the switch was aborted.
    ActionNative<engine::Handle<Panel>, bool> EventPanelShown;

    /// None where there is no village.
    static SubpanelsContainer* Current();
    using ZRPanelContainer::Open;
    /// Shows the screen, unless it is to be seen already, and tells it something. T is what it does for others.
    template <class T> static void Open(PanelType type, std::function<void(T&)> tell) {
        auto* const container = Current();
        if (!container) return;
        const auto show = [tell](const engine::Handle<Panel>& panel) {
            if (auto* const screen = dynamic_cast<T*>(panel.Get())) tell(*screen);
        };
        if (dynamic_cast<T*>(container->CurrentPanel().Get())) return show(container->CurrentPanel());
        container->ShowPanel(type, show);
    }

    void Init(engine::Handle<engine::Camera> camera) override;
    /// False while a half is about to change.
    bool IsCanBack() const;
    RECORD(SubpanelsContainer)

private:
    void ShowStartPanel() override {}
    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;
    void Lock(bool isLocked);

    engine::Handle<engine::SceneObject> m_lockCollider; // takes every click during a switch
};

/// The village's header, as others ask it. Registered as SingletonManual<IVillageHeader>.
struct IVillageHeader {
    virtual ~IVillageHeader() = default;
    /// Leads the player into the building from wherever he is, and then calls back with its screen.
    virtual void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown callback) = 0;
};

/// A button that leads into a building, or to one of the ways into VillageSubpanels, or first to the one and then to
/// the other.
class SubpanelOpener final : public UIBehaviourBase {
public:
    /// With m_openBuildingPanel, the building alone.
    static constexpr std::string_view Nothing = "Show nothing";

    void OnClick();
    RECORD(SubpanelOpener)

private:
    std::string m_subpanelMethodName; // an operation of VillageSubpanels, such as "ShowStartSmith"
    bool m_openBuildingPanel = false;
    VillageBuildingType m_buildingType{};
};

/// Several halves share a mask: the one that came last has it. No template has one yet.
class BottomMaskSubpanel final : public engine::Component {
    RECORD(BottomMaskSubpanel)

private:
    void OnEnabled() override;
    void OnDisabled() override;

    engine::Handle<engine::SceneObject> m_mask;
};
