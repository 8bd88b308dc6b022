#pragma once

#include "screens/shared/BuildingPanel.h"
#include "screens/shared/prices/Prices.h"
#include "screens/smithy/SmithProcessesSubpanel.h"

namespace ZR_Client::UI::Village {

/// One of those who work in a building, on its screen: what he makes, that he is free, or what one more costs.
class UIProcessBehaviour : public BuildingComponent {
public:
    void OnInit() override;
    void Refresh();
    /// Leads the player to what is made here.
    void ShowProcess() const;
    RECORD(UIProcessBehaviour)

protected:
    using Process = base::Ref<VillageProcess>;

    void OnBuildingChanged(IBuildingPanel&) override { Refresh(); }

    virtual int32_t GetMaxProcessesCount() const = 0;
    /// None: he is free.
    virtual Process GetProcess(int32_t index) const = 0;
    virtual void ShowAsBusy(const Process& process) = 0;
    virtual void ShowAsAdd() = 0;
    virtual void OnClickBusy() { ShowProcess(); }
    virtual void OnClickFree() {}
    virtual void OnClickAdd() {}

private:
    using Touched = engine::Handle<BX::Core::Engine::UILegacy::Control>;

    /// Nothing while they build.
    void Follow(const Touched& part, void (UIProcessBehaviour::*onClick)());

    int32_t m_processIndex = 0; // counts from 0
    Touched m_busyDummy, m_idleDummy, m_addDummy;
    engine::Handle<engine::SceneObject> m_free, m_builds; // what an idle one can do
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

/// On the way to the forge, which is grey while the smiths build. He can still look at what they will forge.
class UIForgeWayBehaviour final : public BuildingComponent {
public:
    RECORD(UIForgeWayBehaviour)

protected:
    void OnBuildingChanged(IBuildingPanel& panel) override;
};

/// Asks the player whether one more smith shall work for him, for good. Who goes on with something then does so also
/// after an exchange.
void OfferSmith(UIMessageBoardType board, std::function<void()> goOn = nullptr);

/// The smithy: all smiths, and the way to the forge.
class SmithPanel final : public BuildingPanel {
public:
    void Show() override;
    void Hide() override;
    bool IsUpgradeHeaderAvailable() const override { return true; }
    RECORD(SmithPanel)

private:
    Subscriptions m_whileShown;
};

}
