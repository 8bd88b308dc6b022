#pragma once

#include "screens/shared/BuildingPanel.h"
#include "screens/shared/prices/Prices.h"
#include "screens/smithy/SmithProcessesSubpanel.h"

class Smithy;

namespace ZR_Client::UI::Village {

/// A worker in a building: shows the current work, that the worker is free, or the price of another worker.
class UIProcessBehaviour : public BuildingComponent {
public:
    void OnInit() override;
    void Refresh();
    /// Opens the worker's current process.
    void ShowProcess() const;
    RECORD(UIProcessBehaviour)

protected:
    using Process = base::Ref<VillageProcess>;

    void OnBuildingChanged(IBuildingPanel&) override { Refresh(); }

    virtual int32_t GetMaxProcessesCount() const = 0;
    /// Null if the worker is free.
    virtual Process GetProcess(int32_t index) const = 0;
    virtual void ShowAsBusy(const Process& process) = 0;
    virtual void ShowAsAdd() = 0;
    virtual void OnClickBusy() { ShowProcess(); }
    virtual void OnClickFree() {}
    virtual void OnClickAdd() {}

private:
    using ButtonHandle = engine::Handle<BX::Core::Engine::UILegacy::Control>;

    /// Ignores clicks while the building is being upgraded.
    void SubscribeToClick(const ButtonHandle& part, void (UIProcessBehaviour::*onClick)());

    int32_t m_processIndex = 0; // the worker's number, counted from 0
    ButtonHandle m_busyDummy, m_idleDummy, m_addDummy;
    // Two notes for a worker without a process: that the worker is free, or is upgrading the building.
    engine::Handle<engine::SceneObject> m_free, m_builds;
};

class UISmithBehaviour final : public UIProcessBehaviour {
public:
    RECORD(UISmithBehaviour)

private:
    int32_t GetMaxProcessesCount() const override;
    Process GetProcess(int32_t index) const override;
    void ShowAsBusy(const Process& process) override;
    void ShowAsAdd() override;
    void OnClickFree() override;
    void OnClickAdd() override;

    engine::Handle<SmithProcessBehaviour> m_work;
    engine::Handle<PriceBehaviour> m_addCost;
};

/// The button that opens the forge. Grey while the smithy is being upgraded, but the player can still look at the
/// recipes.
class UIForgeButtonBehaviour final : public BuildingComponent {
public:
    RECORD(UIForgeButtonBehaviour)

protected:
    void OnBuildingChanged(IBuildingPanel& panel) override;
};

::Smithy& PlayerSmithy();

/// Offers to buy another smith. `proceed` is called after the purchase, even if the player had to exchange gold first.
void OfferSmith(UIMessageBoardType board, std::function<void()> proceed = nullptr);

/// The smithy with all smiths and the button that opens the forge.
class SmithPanel final : public BuildingPanel {
public:
    void Show() override;
    void Hide() override;
    bool IsUpgradeHeaderAvailable() const override { return true; }
    RECORD(SmithPanel)

private:
    Subscriptions m_shownSubscriptions;
};

}
