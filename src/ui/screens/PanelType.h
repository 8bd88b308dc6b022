#pragma once

#include "base/Enum.h"

/// Screens, mostly grouped by the container that shows them. Each template has the name of its value. JoystickPanel
/// has two: JoystickPanelClassic and JoystickPanelModern. Values without a template are never shown.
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

/// The containers that designers can select.
ENUM(PanelContainerType, int32_t, None, UIFrontend, UIDebug, UIBattleInScene, UIVillageFrontend = 5, SubpanelsContainer,
     VillageOverlayUpperContainer, UIBattleHeader)
