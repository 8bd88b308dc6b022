#pragma once

#include "base/Enum.h"

namespace BX::Core::Engine::UILegacy {
class Panel;
}

/// Each screen, by the container that usually shows it. Its template is named as the value.
ENUM(PanelType, int32_t, None,
     // UIFrontend
     JoystickPanel = 1, TestPanel = 2, PlayerInfoPanel = 4, BattleSubpanels = 8, TutorialResultScreen = 9,
     ReplaySubpanels = 10,
     // UIDebug
     DebugMainPanel = 100,
     // UIBattleInScene
     BattleInSceneMainPanel = 200, ReplayMainPanel = 201,
     // UIVillageFrontend
     MainVillagePanel = 400, SmithPanel = 404, ArsenalPanel = 405, ShrinePanel = 406, DrakkarPanel = 407,
     KnorrPanel = 408, GreatHallPanel = 409, ShipyardPanel = 410, TingPanel = 412, VidezevudPanel = 413,
     ClanHallPanel = 414,
     // SubpanelsContainer
     VillageSubpanels = 500, KnorrPackagesSubpanel = 501, HistoryPanel = 502, CommunicationsPanel = 503,
     OptionsPanel = 504, LeaderboardsPanel = 505, DailyTasksPanel = 506, PremiumStorePanel = 507,
     PlayerStatisticsSubpanel = 510, ChallengesPanel = 511, ClanInfoPanel = 512, KnorrExchangePanel = 513,
     BattleSettingsPanel = 514, LeagueBonusPanel = 518, CharactersPanel = 519,
     // VillageOverlayUpperContainer
     VillageOverlayUpperContainer = 600, BattleQueuePanel = 601, BattleQueuePanelTutorial = 603, FriendsPanel = 604,
     PlayerTitlePanel = 605, FriendsInvitePanel = 606, BanPlayerPanel = 607, BattleResultsPanel = 608,
     RegionSelectionPanel = 609, BattlePassPanel = 610, BattleHistoryPanel = 611,
     // UIBattleHeader
     BattleHeaderPanel = 700,
     // ObbDownloader
     ObbDownloaderPanel = 800)

/// Containers that designers can choose.
ENUM(PanelContainerType, int32_t, None, UIFrontend, UIDebug, UIBattleInScene, UIVillageFrontend = 5, SubpanelsContainer,
     VillageOverlayUpperContainer, UIBattleHeader)

struct PanelTypeExt {
    /// Where a container has the templates of its screens.
    static std::string GetFolder(std::string_view containerName) {
        return "templates/scripts/ui/panels/" + std::string(containerName);
    }
    /// Of the template that a container shows for it. Designers may have put another in its place, and the player
    /// chooses between those of the joystick panel.
    static std::string GetPanelPath(PanelType type, std::string_view containerName);
    /// The name of the one that the player uses. Throws when there is only one.
    static std::string GetCurrentVariant(PanelType type);
    static constexpr bool SupportVariants(PanelType type) { return type == PanelType::JoystickPanel; }
    /// None for all panels but the joystick panel.
    static PanelType ToPanelType(const BX::Core::Engine::UILegacy::Panel* panel);

    // Who usually shows it.
    static constexpr bool IsUIFrontendPanel(PanelType type) { return IsIn(type, 1, 99); }
    static constexpr bool IsUIDebugPanel(PanelType type) { return IsIn(type, 100, 199); }
    static constexpr bool IsUIBattleInScenePanel(PanelType type) { return IsIn(type, 200, 399); }
    static constexpr bool IsUIVillageFrontend(PanelType type) { return IsIn(type, 400, 499); }
    static constexpr bool IsSubpanelContainer(PanelType type) { return IsIn(type, 500, 599); }
    static constexpr bool IsVillageOverlayUpperContainer(PanelType type) { return IsIn(type, 600, 699); }
    static constexpr bool IsUIBattleHeaderContainer(PanelType type) { return IsIn(type, 700, 799); }
    static constexpr bool IsObbDownloaderPanel(PanelType type) { return static_cast<int32_t>(type) >= 800; }

private:
    static constexpr bool IsIn(PanelType type, int32_t first, int32_t last) {
        return static_cast<int32_t>(type) >= first && static_cast<int32_t>(type) <= last;
    }
};
