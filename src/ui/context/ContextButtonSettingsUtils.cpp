/*
 * Builds menu options whose callbacks may run long after the menu was filled. The options
 * therefore capture plain values such as ids, and look up the village's interfaces again through
 * SingletonManual at each use, doing nothing or staying locked if they are gone. The clan
 * invitation needs several answers before it can be offered, while the battle history asks the
 * server only after the click. Both kinds of speed-up share one option for adverts and differ in
 * what happens after watching.
 */
#include "ui/context/ContextButtonSettingsUtils.h"

#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "game/data/records/PlayerRecords.h"
#include "logging/AotLog.h"
#include "net/connections/NetworkConnection.h"
#include "protocol/metagame/StoredReplays.h"
#include "ui/manager/UIManager.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/screens/PanelType.h"
#include "ui/screens/ZRPanelContainer.h"

namespace ZR_Client::UI::ContextMenu {

using BX::Core::SingletonManual;
using BX::Core::Engine::StringExt;
using BX::Network::CmdDesc;
using Duskel::Async::Task;
using namespace ZR_MultiplayerCore;

// ---- Invite to clan

/// None when one of the conditions doesn't hold.
static Task<std::optional<ContextButtonSettings>> GetInviteOption(base::Ptr<IClanInvites> clans, int32_t accountId,
                                                                  base::CancellationToken token) {
    // Without a clan the second check isn't even started, because || stops at the first condition
    // that holds.
    if (!clans->InClan() || !co_await clans->PlayerHasAccessToClans(accountId, token)) co_return std::nullopt;
    const auto self = co_await clans->GetCurrentClanMember(token);
    // Plain members can't invite; any other rank goes on.
    if (self.Rank == ClanRankType::Member) co_return std::nullopt;
    const auto members = co_await clans->GetClanMembers(clans->ClanID(), token);
    // Someone who is in the clan already needs no invitation.
    if (members.Exists([accountId](const auto& member) { return member.AccountId == accountId; }))
        co_return std::nullopt;
    if (co_await clans->AlreadyInvited(accountId, token)) co_return std::nullopt;
    const auto clan = co_await clans->GetCurrentClanStartInfo(token);
    // The name carries the size of the clan: with 47 members of at most 50 it ends in "(47/50)".
    // The numbers are those at the time the option was made.
    co_return ContextButtonSettings{.Name = base::Format("{0} ({1}/{2})", StringExt::Translate("lbl_invite_to_clan"),
                                                         clan.Members.Count(), clans->MembersMaxCount()),
                                    .Callback = [accountId] { Ask(&IClanInvites::SendInvite, accountId); },
                                    .Locker =
                                        [accountId] {
                                            // Asked again whenever the button updates its lock, so
                                            // the option locks itself once an invitation to this
                                            // player is active, and also when the clan interface
                                            // has gone.
                                            const auto present = SingletonManual<IClanInvites>::Instance();
                                            return !present || present->HasActiveOutcomingInvite(accountId);
                                        }};
}

// Adds at most one option, and only after several waits, so the list may be read before it
// arrives. The shared pointer is taken by value to keep the list alive until then.
Task<> ContextButtonSettingsUtils::TryAddInviteToClanOption(std::shared_ptr<BXList<ContextButtonSettings>> options,
                                                            int32_t accountId, base::CancellationToken token) {
    const auto clans = SingletonManual<IClanInvites>::Instance();
    if (!clans) co_return;
    try {
        // The list is touched only after all checks have succeeded, so a failure leaves it as it
        // was.
        if (auto option = co_await GetInviteOption(clans, accountId, token)) options->Add(std::move(*option));
    } catch (const base::Exception&) {
        Aldermoor::Logging::AotLog::Warning(std::current_exception(), "Nobody can be invited to the clan now.");
    }
}

// ---- Battle history

/// Asks the server for them, and opens their screen.
static Task<> ShowBattles(ZR_Core::ExtendedPlayerInfo player) {
    const auto host = SingletonManual<IVillageHost>::Instance();
    if (!host) co_return;
    auto request = CmdDesc::Get<CmdGetPlayerReplayInfosRequestDesc>();
    request->PlayerID = player.AccountId;
    const auto answer = co_await host->Connection().RequestAsync(std::move(request));

    const auto overlay = UIManager::VillageOverlayUpperContainer.Instance();
    // Only now, with the answer there, is the overlay's panel closed; if the request throws, the
    // player keeps the screen he was on.
    if (overlay && overlay->CurrentPanel()) overlay->HidePanel();
    auto* screens = UIManager::SubpanelsContainer.As<IZRPanelContainer>();
    if (!screens) co_return;
    // The panel is filled in the callback, which holds its own copies of the player and the
    // answer, since this coroutine may have ended by then.
    screens->ShowPanel(PanelType::BattleHistoryPanel, [player, answer](const engine::Handle<Panel>& panel) {
        if (const auto history = engine::As<IBattleHistoryPanel>(panel))
            history->UpdateInfo(player, answer->ReplayInfos);
    });
}

std::optional<ContextButtonSettings>
ContextButtonSettingsUtils::TryGetBattleHistoryButtonSettings(const ZR_Core::ExtendedPlayerInfo& player) {
    // The right is checked when the option is made, not again at the click.
    const auto history = SingletonManual<IBattleHistory>::Instance();
    if (!history || !history->IsModerator()) return std::nullopt;
    // Copies the player, because the reference is valid only during this call, while the click
    // comes later.
    return ContextButtonSettings{.Name = StringExt::Translate("lbl_battle_history"), .Callback = [player] {
                                     PanelExtentions::RunQuietly([player] { return ShowBattles(player); });
                                 }};
}

// ---- Speed up

static ContextButtonSettings GetAdOption(int32_t seconds, bool isUpgrade, std::function<void(IAdSpeedUps&)> speedUp) {
    // A lookup and not a pointer, because the village can disappear between making the option, the
    // click and the end of the advert.
    const auto village = [] { return SingletonManual<IAdSpeedUps>::Instance(); };
    // The time is shortened only here, after the advert, and not at all if the village has gone in
    // the meantime.
    const auto onWatched = [village, speedUp] {
        if (const auto speedUps = village()) speedUp(*speedUps);
    };
    // The seconds serve only for the displayed cost, with a minus for time saved; the speed-up
    // itself gets no amount. The option is locked while no speed-ups are left.
    return {.Name = StringExt::Translate("lbl_watch_ad"),
            .Callback =
                [village, isUpgrade, onWatched] {
                    if (const auto speedUps = village()) speedUps->LogAdBegins(isUpgrade);
                    UIManager::ShowAd(onWatched, true);
                },
            .Cost = "-" + Utils::StringUtils::Duration(base::TimeSpan::FromSeconds(seconds)),
            .PriceType = ContextItemPriceType::WatchAd,
            .Locker = [village] { return !village() || village()->InterBattleSpeedUsCount() == 0; }};
}

ContextButtonSettings ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType building,
                                                                               int32_t seconds) {
    // The flag true marks an upgrade for the log, and the building alone tells the village what to
    // hasten.
    return GetAdOption(seconds, true, [building](IAdSpeedUps& village) { village.HastenUpgrade(building); });
}

ContextButtonSettings ContextButtonSettingsUtils::GetSpeedUpByAdButtonSettings(VillageBuildingType building,
                                                                               int32_t processId, int32_t seconds) {
    // Forging is told apart by processId, since the building alone doesn't name the process. The
    // building must be Smithy; this is checked when the callback runs, not when the option is
    // made.
    return GetAdOption(seconds, false, [building, processId](IAdSpeedUps& village) {
        if (building != VillageBuildingType::Smithy) throw base::ArgumentOutOfRangeException("buildingType");
        village.HastenForging(processId);
    });
}

}
