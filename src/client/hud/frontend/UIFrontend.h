#pragma once

#include "client/presentation/battle/BattleStage.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/signals/MapActionController.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

class BattleSubpanels;

/// The screens of a battle: the player's controls, or the battle's menu with its tabs.
class UIFrontend final : public ZRPanelContainer<UIFrontend>, public IBattleScreens {
public:
    /// Raised when the shown panel has changed. It may be null.
    ActionNative<engine::Handle<Panel>> EventPanelShown;

    bool BattleSubpanelsSubpanelShown = false; ///< true while a tab of the menu is shown
    /// When the menu opens by itself for the first time, it appears after a delay. True from then on.
    bool BattleSubpanelsSubpanelShownWithDelay = false;
    // The signal that is selected when the map opens.
    ::MapActionType MapActionType{};
    std::optional<int32_t> SignalTarget; ///< an account, or -1 for the team; not set: the one chosen last time

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    using ZRPanelContainer::ReleaseBlock;
    /// The player can't go back from the result.
    void BackToPanel(int32_t count, OnShown callback = nullptr) override;

    bool IsMenuShown() const override;
    void ShowMainHUD();
    void ShowBattleMenu() { ShowStatistics(/*force*/ false); }
    // These functions open the menu at a tab. Once the battle is decided, only the statistics can be opened.
    void ShowStatistics(bool force); ///< `force`: even if the menu is just closing
    void ShowMiniMap(::MapActionType mapAction, std::optional<int32_t> signalTarget = {});
    void ShowBattleCharactersPanel(float delay); ///< the delay has no effect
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
    bool IsBattlefieldVisible() const override;
    void OnSessionStateChanged(BattleSessionState state);
    void OnCharacterDead(Character& character, const PunchInfo& punch);

    BXList<Tab> m_requestedTabs; // to be shown as soon as the menu has opened
    ViewSubscriptions m_battleEvents;
    std::optional<BX::Core::Registered<IBattleScreens>> m_registered;
};

/// The current instance; null outside of battles.
inline UIFrontend* Frontend() { return UIManager::UIFrontend.As<UIFrontend>(); }
