#pragma once

#include "client/presentation/battle/BattleStage.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/signals/MapActionController.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

class BattleSubpanels;

/// What fills the screen in a battle: the player's controls, or the battle's menu with its tabs.
class UIFrontend final : public ZRPanelContainer<UIFrontend>, public IBattleScreens {
public:
    /// At the end of each switch. The panel may be none.
    ActionNative<engine::Handle<Panel>> EventPanelShown;

    bool BattleSubpanelsSubpanelShown = false;          ///< by the tabs of the menu
    bool BattleSubpanelsSubpanelShownWithDelay = false; ///< the menu has come by itself once
    // What the map offers first when it opens.
    ::MapActionType MapActionType{};
    std::optional<int32_t> SignalTarget; ///< an account, or -1 for the team; none: whoever it was last

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    using ZRPanelContainer::ReleaseBlock;
    /// Nothing leads back from the result.
    void BackToPanel(int32_t count, OnShown callback = nullptr) override;

    bool IsMenuShown() const override;
    void ShowMainHUD();
    void ShowBattleMenu() { ShowStatistics(false); }
    // Open the menu, and there the tab. Near the end of a battle only the statistics open.
    void ShowStatistics(bool force);
    void ShowMiniMap(::MapActionType mapAction, std::optional<int32_t> signalTarget = {});
    void ShowBattleCharactersPanel(float delay);
    RECORD(UIFrontend)

protected:
    void ShowStartPanel() override;
    void OnFinishShowPanelAsync(bool isAborted) override;

private:
    /// A tab of the menu.
    struct Tab {
        const char* Name;
        void (BattleSubpanels::*Show)();
    };
    void ShowTab(const Tab& tab, bool force);
    static void CachedAvatarsOfPlayers();
    bool IsBattlefieldUp() const override;
    void OnSessionStateChanged(BattleSessionState state);
    void OnCharacterDead(Character& character, const PunchInfo& punch);

    BXList<Tab> m_requestedTabs; // of the menu that is on its way
    ViewSubscriptions m_battleEvents;
    std::optional<BX::Core::Registered<IBattleScreens>> m_registered;
};

/// The one on the screen. None outside of battles.
inline UIFrontend* Frontend() { return UIManager::UIFrontend.As<UIFrontend>(); }
