/*
 * Builds options for context menus: inviting a player to the clan, showing a player's battles, and
 * shortening an upgrade or a forging by watching an advert. Whether an option is offered at all is
 * decided while it is built, by requests for the invitation and by a session flag for the battles.
 * What can change while the menu is open is left to the Locker and Callback functions, which look
 * up the village, clan and session anew when they run. They therefore capture plain values instead
 * of references to the caller's data.
 */
#include "screens/shared/ContextButtonSettingsUtils.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "client/battle/session/HostLog.h"
#include "client/clans/ClanController.h"
#include "client/connection/MetagameRequestController.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/actions/BuildingActions.h"
#include "client/village/actions/CraftActions.h"
#include "logging/AotLog.h"
#include "protocol/metagame/StoredReplays.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"
#include "village/trade/AdvertisementReward.h"

using Duskel::Async::Task;
using ZR_Client::Utils::StringUtils;

// ---- Clan invitation

/// Returns nullopt if the player can't be invited.
static Task<std::optional<ContextButtonSettings>> GetInviteOption(int32_t accountId, base::CancellationToken token) {
    const base::Ref clans(&PlayerClans());
    // The clan test comes first, so a player without a clan causes no access check. The later
    // checks are also ordered so that the first one that fails spares the rest.
    if (!clans->InClan() || !co_await MetagameService().PlayerHasAccessToClans(accountId, token)) co_return {};
    const auto self = co_await clans->GetCurrentClanMember(token);
    // Every rank except Member may invite.
    if (self.Rank == ClanRankType::Member) co_return {};
    const auto members = co_await clans->GetClanMembers(clans->ClanID(), token);
    if (members.Exists([=](const auto& member) { return member.AccountId == accountId; })) co_return {};
    if (co_await clans->AlreadyInvited(accountId, token)) co_return {};
    const auto clan = co_await clans->GetCurrentClanStartInfo(token);
    // The member count in the name is a snapshot: 12 members with a limit of 50 read "(12/50)"
    // until the option is built again. Locker, in contrast, reports an invitation that has been
    // sent since then.
    co_return ContextButtonSettings{
        .Name = base::Format("{0} ({1}/{2})", StringExt::Translate("lbl_invite_to_clan"), clan.Members.Count(),
                             clans->ConfigurationData.MembersMaxCount),
        .Callback = [=] { PlayerClans().SendInvite(accountId); },
        .Locker = [=] { return !HasVillage() || PlayerClans().HasActiveOutcomingInvite(accountId); }};
}

Task<> ContextButtonSettingsUtils::TryAddInviteToClanOption(std::shared_ptr<BXList<ContextButtonSettings>> options,
                                                            int32_t accountId, base::CancellationToken token) {
    try {
        // The coroutine holds its own share of `options`, so the list outlives the requests even
        // if the caller has dropped it meanwhile.
        if (auto option = co_await GetInviteOption(accountId, token)) options->Add(std::move(*option));
    } catch (const base::Exception&) {
        Aldermoor::Logging::AotLog::Warning(std::current_exception(),
                                            "Failed to check whether the player can be invited to the clan.");
    }
}

// ---- Battle history

/// Loads the battles from the host and opens their panel.
static Task<> ShowBattles(ZR_Core::ExtendedPlayerInfo player) {
    auto request = BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetPlayerReplayInfosRequestDesc>();
    request->PlayerID = player.AccountId;
    const auto answer = co_await PlayerSession().RequestAsync(std::move(request));
    // The panel is opened in the callback, once the overlay has been cleared. The lambdas hold
    // copies of the player and the answer, so they don't depend on this coroutine's frame.
    VillageOverlayUpperContainer::Clear([=] {
        SubpanelsContainer::Open<IBattleHistoryPanel>(
            PanelType::BattleHistoryPanel, [=](auto& history) { history.UpdateInfo(player, answer->ReplayInfos); });
    });
}

std::optional<ContextButtonSettings>
ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings(const ZR_Core::ExtendedPlayerInfo& player) {
    if (!PlayerSession().PlayerDesc.IsModerator) return std::nullopt;
    // `player` is a reference that may be gone by the time of the click, so the callback keeps a
    // copy.
    return ContextButtonSettings{.Name = StringExt::Translate("lbl_battle_history"), .Callback = [player] {
                                     PanelExtentions::RunQuietly([player] { return ShowBattles(player); });
                                 }};
}

// ---- Speeding up

/// `speedUp` has to check whether the process is still running, because it may end while the player watches the advert.
static ContextButtonSettings GetAdOption(int32_t seconds, ZR_Core::Analytics::AnalyticsAdType type, Handler<> speedUp) {
    const auto watch = [=] {
        HostLog::SendLogEventToHost("modern_advertisement",
                                    {{"type", base::EnumText(type)}, {"details", {}}, {"action", "Begin"}});
        UIManager::ShowAd(
            [speedUp] {
                // Locker has tested for a village before the advert, but the player may have lost
                // it by the time the advert ends.
                if (HasVillage()) speedUp.SafeInvoke();
            },
            /*syncFrame*/ true); // the callback runs in the frame after the advert
    };
    // The cost is shown as time taken off, so it is the formatted duration with a minus in front.
    // The option locks when InterBattleSpeedUsCount is 0.
    return {.Name = StringExt::Translate("lbl_watch_ad"),
            .Callback = watch,
            .Cost = "-" + StringUtils::Duration(base::TimeSpan::FromSeconds(seconds)),
            .PriceType = ContextItemPriceType::WatchAd,
            .Locker = [] { return !HasVillage() || PlayerSession().PlayerDesc.AdsDesc.InterBattleSpeedUsCount == 0; }};
}

ContextButtonSettings ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType building,
                                                                               int32_t seconds) {
    return GetAdOption(seconds, ZR_Core::Analytics::AnalyticsAdType::SpeedupUpgrade,
                       [=] { PlayerActions::SpeedUpUpgrade(building); });
}

ContextButtonSettings ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType building,
                                                                               int32_t processId, int32_t seconds) {
    // The ID is passed on as that of a forging, so a process of another building must not get
    // through. Note that `processId` and `seconds` have the same type, and the compiler won't
    // notice if they are swapped.
    if (building != VillageBuildingType::Smithy) throw base::ArgumentOutOfRangeException("buildingType");
    return GetAdOption(seconds, ZR_Core::Analytics::AnalyticsAdType::SpeedupCraft,
                       [=] { PlayerActions::SpeedUpForging(processId); });
}
