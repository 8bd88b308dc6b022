#pragma once

#include "game/data/kinds/Metagame.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/screens/ZRPanelContainer.h"

/// The container for VillageSubpanels and other village screens that cover a building or the village. Empty at first.
class SubpanelsContainer final : public ZRPanelContainer<SubpanelsContainer> {
public:
    ActionNative<> EventStartShow; ///< a switch has started
    /// Invoked at the end of a switch with the current panel, which may be null, and whether the switch was aborted.
    ActionNative<engine::Handle<Panel>, bool> EventPanelShown;

    /// Returns null if there is no village.
    static SubpanelsContainer* Current();
    using ZRPanelContainer::Open;
    /// Opens the panel if it isn't shown yet and passes it to `action`. T is one of the panel's interfaces.
    template <class T> static void Open(PanelType type, std::function<void(T&)> action) {
        auto* const container = Current();
        if (!container) return;
        const auto show = [action](const engine::Handle<Panel>& panel) {
            if (auto* const screen = dynamic_cast<T*>(panel.Get())) action(*screen);
        };
        if (dynamic_cast<T*>(container->CurrentPanel().Get())) return show(container->CurrentPanel());
        container->ShowPanel(type, show);
    }

    void Init(engine::Handle<engine::Camera> camera) override;
    /// False while a half is being replaced.
    bool IsCanBack() const;
    RECORD(SubpanelsContainer)

private:
    void ShowStartPanel() override {}
    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;
    void Lock(bool isLocked);

    engine::Handle<engine::SceneObject> m_lockCollider; // blocks all clicks during a switch
};

/// The interface of the village's header, registered as SingletonManual<IVillageHeader>.
struct IVillageHeader {
    virtual ~IVillageHeader() = default;
    /// Takes the player to the building from any screen, then calls `callback` with its panel.
    virtual void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown callback) = 0;
};

/// A button that opens a building, a page of VillageSubpanels, or both.
class SubpanelOpener final : public UIBehaviourBase {
public:
    /// The value of m_subpanelMethodName that opens only the building.
    static constexpr std::string_view Nothing = "Show nothing";

    void OnClick();
    RECORD(SubpanelOpener)

private:
    std::string m_subpanelMethodName; // an operation of VillageSubpanels, such as "ShowStartSmith"
    bool m_openBuildingPanel = false;
    VillageBuildingType m_buildingType{};
};

/// Shares one mask between several halves: the half that was enabled last has it. Not used by any template yet.
class BottomMaskSubpanel final : public engine::Component {
    RECORD(BottomMaskSubpanel)

private:
    void OnEnabled() override;
    void OnDisabled() override;

    engine::Handle<engine::SceneObject> m_mask;
};
