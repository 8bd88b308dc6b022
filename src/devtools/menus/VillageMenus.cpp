/*
 * Builds the developer items for the village: chat, battle groups, pings, battles, comics, social
 * networks, replays and the village screens. AddVillageMenu puts the submenus together, while the
 * click handlers look up the session and the managers only when they run, so building the menu
 * needs no village. Commands for the host are taken from CmdDesc, filled in and moved into the
 * call that sends them. Work that has to wait for an answer runs in fire-and-forget coroutines, so
 * a click gets no result back; the outcome shows up in the log or on the screen.
 */
#include "app/device/BXInfoHelperCombo.h"
#include "app/loading/SceneTypeUtils.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/texts/TextManager.h"
#include "base/Format.h"
#include "client/IMainManagerClient.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "client/village/actions/ChatActions.h"
#include "client/workflow/ClientWorkflow.h"
#include "core/serialization/JsonSerializer.h"
#include "devtools/menus/ZRDebugMenu.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/data/metagame/BattleResults.h"
#include "game/data/util/ITimeController.h"
#include "logging/AotLog.h"
#include "protocol/battle/ReplayRecorder.h"
#include "protocol/metagame/BattleGroupCommands.h"
#include "protocol/metagame/CharacterCommands.h"
#include "protocol/metagame/StoredReplays.h"
#include "services/social/BXFacebook.h"
#include "services/support/ExternalServices.h"
#include "services/support/HTTPUtils.h"
#include "tutorial/comics/ComicsContainer.h"
#include "tutorial/steps/ITutorialManager.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/diagnostics/IDeveloperMenu.h"
#include "ui/manager/UIManager.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"

using Aldermoor::Logging::AotLog;
using BX::Core::Engine::TextManager;

void ZRDebugMenu::AddVillageMenu(Menu& parent) {
    // This condition also admits the tutorial battle. Battle Start and Recorded Battles set a
    // stricter one of their own, which holds only in the village.
    Menu& menu = parent.AddMenu("Village", &ZRDebugMenu::InVillageOrTutorialValidator);
    menu.AddSwitch("Switch Premium Deletion: ", DeveloperSwitches::AllowPremiumDeletion);
    menu.Add("Ban chat self!", [] {
        // The ban ends 24 hours after the click, counted by the clock of the device.
        PlayerActions::BanPlayerChat(PlayerSession().PlayerDesc.AccountID,
                                     base::Clock::Device().Now() + std::chrono::hours(24));
    });
    AddBattleGroupMenu(menu);
    AddBattleHostPingsMenu(menu);
    AddBattleStartMenu(menu);
    menu.AddMenu("Cheats in Village"); // has no items
    AddComicsMenu(menu);
    menu.Add("Lock Finish Tutorial Screen!", [] { ITutorialManager::DebugLockFinishScreen = true; });
    AddSocialMenu(menu);
    AddVillageUIVillageFrontendMenu(menu);
    AddReplaysMenu(menu);
}

void ZRDebugMenu::AddCharactersMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Add Characters");
    for (const CharacterType type : base::EnumValues<CharacterType>())
        if (!IsDisabled(type))
            menu.Add(base::EnumText(type), [type] {
                auto purchase = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdBuyCharacterDesc>();
                // This is an ordinary purchase of a level 1 hero for silver, and it contains no
                // price. OnDrakkar is worked out at the click, so the hero is meant for the
                // drakkar only if there is still room at that moment.
                purchase->StoreCharacterInfo = {
                    .CharacterType = type,
                    .Name = ZR_Core::Managers::BalanceManager::Instance().GetCharacterName(type),
                    .ResourceType = ResourceType::Silver,
                    .Level = 1,
                    .OnDrakkar = !Village().Arsenal().DrakkarIsFull()};
                purchase->Time = BX::Core::SingletonManual<ITimeController>::Instance()->UtcNow();
                MultiPlayerManager::Instance().SendToHost(std::move(purchase));
            });
}

/// Lists 20 episodes for each hero, even if they don't exist.
void ZRDebugMenu::AddComicsMenu(Menu& parent) {
    constexpr int32_t EpisodeCount = 20;
    Menu& menu = parent.AddMenu("Comics");
    for (const CharacterViewType hero : base::EnumValues<CharacterViewType>()) {
        Menu& episodes = menu.AddMenu(base::EnumText(hero));
        // The label and ShowComics use the same index, which starts at zero, so the last item is
        // number 19.
        for (int32_t i = 0; i < EpisodeCount; ++i)
            episodes.Add("Episod #" + std::to_string(i),
                         [hero, i] { ComicsContainer::Begin().ShowComics(hero, i, /*showAllComics*/ false); });
    }
}

// ---- Social networks

void ZRDebugMenu::AddSocialMenu(Menu& parent) { AddFacebookMenu(parent.AddMenu("Social")); }

/// Shares a page of the social server, such as "share_lvl_up?src=fb&lvl=25".
static void ShareOnFacebook(const std::string& title, const std::string& description, const std::string& page,
                            base::HttpForm parameters) {
    // These fields go to the front and the platform to the end, with the caller's own in between.
    // For a level-up post in English the order is src=fb, language=en, lvl=25, platform. The form
    // is taken by value because it is changed here.
    parameters.insert(parameters.begin(), {{"src", "fb"}, {"language", TextManager::Instance().CurrentLanguage()}});
    parameters.emplace_back("platform", BXInfoHelperCombo::DevicePlatform());
    BXFacebook::Instance().ShowShareDialog(title, description, HTTPUtils::SocialFacebookShareLevelUpImageUrl(),
                                           HTTPUtils::SocialServerUrl() + page + "?" + base::ToText(parameters));
}

/// Only works if a developer has added the game's secret for Facebook to the settings of the external services.
static Duskel::Async::FireAndForget ExtendAccessToken() {
    const ExternalService game = ExternalServices::Find("facebook");
    // Both variables are declared outside the try block so that one log line covers both outcomes.
    // After a success the error is empty; after a failure the date keeps its initial value.
    std::string error;
    base::DateTime expires;
    try {
        expires = (co_await BXFacebook::Instance().ExtendAccessToken(game.Id, game.Key)).Expires;
    } catch (const base::Exception& failure) {
        error = failure.what();
    }
    AotLog::Information("ExtendAccessToken error is '{0}' expiresAt is '{1}'", error, expires);
}

static Duskel::Async::FireAndForget RequestFriendsIDs() {
    // The text for a failure is set first and replaced only when the request succeeds, so an
    // exception leaves it as it is and the last line can log either case.
    std::string text = "error list == null";
    try {
        text = "list is " + JsonSerializer::ToJson(co_await BXFacebook::Instance().RequestFriendsIDs());
    } catch (const base::Exception&) { // already logged
    }
    AotLog::Information("RequestFriendsIDs {0}", text);
}

void ZRDebugMenu::AddFacebookMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Facebook");
    menu.Add("FB. ForceLogin", [] { BXFacebook::Instance().ForceLogin(); });
    menu.Add("FB. Share post BATTLE WIN", [] {
        ShareOnFacebook(StringExt::Translate("facebook_share_battle_results_victory_title"),
                        StringExt::Translate("facebook_share_battle_results_victory_desc"), "share_battle_results",
                        {{"is_team_win", "1"}});
    });
    menu.Add("FB. Share post LVL UP", [] {
        // The same constant fills the title and the lvl field of the page, so the two can't
        // disagree.
        constexpr int32_t Level = 25;
        ShareOnFacebook(StringExt::SetMessageArgs(StringExt::Translate("facebook_share_lvl_title"), Level),
                        StringExt::Translate("facebook_share_lvl_desc"), "share_lvl_up",
                        {{"lvl", base::ToText(Level)}});
    });
    menu.Add("FacebookStandalone. ExtendAccessToken", [] { ExtendAccessToken(); });
    menu.Add("FacebookStandalone. RequestFriendsIDs", [] { RequestFriendsIDs(); });
    menu.Add("FB. Logout", [] { BXFacebook::Instance().Logout(); });
}

// ---- Battles

void ZRDebugMenu::AddBattleGroupMenu(Menu& parent) {
    // Gives the first arena of the battle group, or nothing if there is no village or the list is
    // empty. The village is tested first so that PlayerSession isn't used without one. The label
    // calls this too, and then shows no arena name.
    const auto arena = [] {
        const auto& arenas = HasVillage() ? PlayerSession().BattleGroup.ArenaTypes : BXList<ArenaType>();
        return arenas.empty() ? std::optional<ArenaType>() : arenas[0];
    };
    parent.AddMenu("BattleGroup")
        .Add([=] { return "Change arena type: " + (arena() ? base::EnumText(*arena()) : ""); },
             [=] {
                 // Without a battle group there is nothing to change, so the click ends here
                 // before a command is made.
                 if (!Village().IsInBattleGroup()) return AotLog::Information("no battle group");
                 auto change = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdChangeSettingsBattleGroupDesc>();
                 // Only one arena is sent: the one after the group's first. A group with several
                 // arenas is therefore asked to change to a single one. If the list is empty,
                 // value throws std::bad_optional_access.
                 change->ArenaTypes = {ZR::MetagameService::Next(arena().value())};
                 MultiPlayerManager::Instance().SendToHost(std::move(change));
             });
}

// The clusters whose ping can be faked, by number.
static constexpr const char* Clusters[] = {
    "Local",         "Australia",          "Brazil",     "China HongKong", "German",
    "Russia Moscow", "Russia Novosibirsk", "USA Kanzas", "USA New York",   "USA Siettle"};

/// "1=30" sets the ping of Australia to 30 ms.
static void SetPing(const std::string& text) {
    try {
        // For "1=30" the sign is at position 1, so the text before it gives index 1 and the text
        // from position 2 gives 30, and Australia gets a ping of 30. A missing sign or a number
        // that can't be parsed ends in the catch block below, which logs the reason.
        const size_t middle = text.find('=');
        if (middle == text.npos) throw base::FormatException("Missing '='.");
        const auto index = base::Parse<uint32_t>(text.substr(0, middle));
        const auto time = base::Parse<int32_t>(text.substr(middle + 1));
        // There are ten clusters, so 0 to 9 are valid. The test must come before the index is used
        // on the array.
        if (index >= std::size(Clusters)) throw base::ArgumentOutOfRangeException("index");
        MultiPlayerManager::Instance().BattleHostsPings.OverridePing(Clusters[index], time);
    } catch (const base::Exception& error) {
        AotLog::Error("Can't set ping: {0}", error.what());
    }
}

void ZRDebugMenu::AddBattleHostPingsMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("BattleHost Pings");
    menu.Add("BattleHost Pings", [] { MultiPlayerManager::Instance().BattleHostsPings.RepeatBattleHostPings(); });
    menu.Add(base::Make<BX::Core::Engine::DebugMenuTextField>(menu.Parent, "Ping", Method<&SetPing>()));
    // The number shown is the one SetPing expects. The names are not just labels but also the keys
    // for Find and OverridePing, so correcting the spelling of one would change which entry it
    // refers to.
    for (size_t i = 0; i < std::size(Clusters); i++) {
        menu.Add([] { return std::string("Command examaple: 1=30"); }); // repeated above each cluster
        menu.Add([i] {
            // The result is a pointer to the entry, or null if the manager isn't inited or has no
            // entry for the cluster. Both cases are shown as "null".
            const auto* const ping = MultiPlayerManager::Inited()
                                         ? MultiPlayerManager::Instance().BattleHostsPings.All().Find(Clusters[i])
                                         : nullptr;
            return base::Format("{0}. {1} - {2}", i, Clusters[i], ping ? base::ToText((*ping)->Time()) : "null");
        });
    }
}

// Needs an existing MainManager. The menus that use this condition are themselves limited by
// InVillageValidator, which is true only when MainManager is inited.
static bool IsFree() { return MainManager::Instance()->Workflow().IsFree(); }

void ZRDebugMenu::AddBattleStartMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Battle Start", &ZRDebugMenu::InVillageValidator);
    menu.Add("Battle without Lobby", [] {
        // Too few heroes on the drakkar end the click with a message, before the connection is
        // looked at.
        if (Village().Arsenal().DrakkarCharactersCount() < Rules().MinCharactersCountToFire)
            return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::NoCharactersForStartBattle);
        const auto& servers = MultiPlayerManager::Instance();
        // IsFree is tested here and not given to the item as a condition, so the message about
        // missing heroes can appear even while the workflow is busy. If one of these tests fails,
        // the click does nothing.
        if (servers.HostConnection() && servers.LobbyServerAvailable && IsFree())
            MainManager::Instance()->Workflow().StartBattleWithoutLobby(); // only logs that this isn't supported
    });
    for (const ArenaType arena : base::EnumValues<ArenaType>())
        menu.Add(
            base::Format("Single session - {0}", arena),
            [arena] {
                // The items cover all values of the enumeration, but a build may contain only some
                // of the scenes. Throwing here keeps the workflow from starting to load an arena
                // that isn't there.
                if (!exists(engine::Folders::StreamingAssets() / "scenes" / SceneTypeUtils::ToSceneName(arena)))
                    throw base::InvalidOperationException("This build doesn't contain the arena.");
                MainManager::Instance()->Workflow().LoadSingleBattle(arena, BattleMode::RealtimeMultiplayer);
            },
            &IsFree);
}

// ---- Replays

/// Plays the recording of a battle from the player's point of view.
static Duskel::Async::FireAndForget WatchReplay(int32_t battleId) {
    auto request = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetReplayRequestDesc>();
    request->BattleID = battleId;
    try {
        const auto answer = co_await PlayerSession().RequestAsync(std::move(request));
        // A refusal is turned into an exception, so it ends in the same place as a failed request
        // or a replay that can't be read: details in the log and one message for the player.
        if (answer->ResponseCode != ZR_MultiplayerCore::CmdGetReplayResponseCode::Success)
            throw base::Exception("The host no longer has the replay.");
        MainManager::Instance()->Workflow().LoadReplayBattle(
            battleId, ZR_Core::ReplayUtils::DeserializeReplay(answer->ReplayData), PlayerSession().AccountID);
    } catch (const base::Exception& error) {
        AotLog::Error("Can't show battle {0}: {1}", battleId, error.what());
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::InvalidReplay);
    }
}

/// Lists the player's latest battles, newest first.
void ZRDebugMenu::AddReplaysMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("Recorded Battles", &ZRDebugMenu::InVillageValidator);
    // The list is rebuilt whenever the menu is clicked, because the session's battles aren't known
    // when the menu is built. Without Clear, each click would add all of them again. The order is
    // that of ReplayDescs; nothing is sorted here. Items copy the battle's ID, so they don't
    // depend on the session's list afterwards.
    menu.OnClickCallback = [&menu] {
        menu.Clear();
        for (const auto& battle : PlayerSession().ReplayDescs)
            menu.Add(
                base::Format("{0}. {1}, {2}", battle.BattleId, battle.ArenaType, battle.Date),
                [id = battle.BattleId] { WatchReplay(id); }, &IsFree);
    };
}

// ---- Screens

void ZRDebugMenu::AddVillageUIVillageFrontendMenu(Menu& parent) {
    Menu& menu = parent.AddMenu("UIVillageFrontend");
    // Both items share this condition, so neither can be used while a switch in either direction
    // is running.
    const auto canSwitch = [this] { return !VillageFrontendTaskTracker.IsTracking(); };
    menu.Add(
        "Show", [this] { SwitchVillageFrontend(true); }, canSwitch);
    menu.Add(
        "Hide", [this] { SwitchVillageFrontend(false); }, canSwitch);
}

Duskel::Async::FireAndForget ZRDebugMenu::SwitchVillageFrontend(bool isShown) {
    // Has to be taken before the first wait and kept in a local variable: it lives in the
    // coroutine until the screens have been shown or hidden, which is what canSwitch relies on.
    const auto running = VillageFrontendTaskTracker.TrackSingly();
    if (bool(UIManager::UIVillageFrontend) == isShown) co_return; // there must not be two of them
    // Only the chosen branch is evaluated, so just one of the two operations starts.
    co_await (isShown ? UIManager::Instance().ShowVillageFrontendAsync({})
                      : UIManager::Instance().HideVillageFrontendAsync());
}
