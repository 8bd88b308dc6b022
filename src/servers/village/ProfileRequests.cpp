/*
 * Answers the client's requests about the player's own account, name and appearance, and about
 * other players' profiles, rankings, ratings and replays. Each handler gets the request's context
 * and one message, and is reached through the table at the end. Handlers change the sender's
 * village directly, but another player's village only through Modify, which also saves it.
 * Requests with passwords take two steps: the handler only starts the hashing, and the change and
 * the answer follow in a callback that gets a new context.
 */
#include "base/Describe.h"
#include "base/Limits.h"
#include "game/balance/BalanceManager.h"
#include "protocol/metagame/Account.h"
#include "protocol/metagame/InvitationCommands.h"
#include "protocol/metagame/LeaderboardCommands.h"
#include "protocol/metagame/RatingCommands.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/SquadCommands.h"
#include "protocol/metagame/StatisticCommands.h"
#include "protocol/metagame/StoredReplays.h"
#include "protocol/metagame/VillageData.h"
#include "protocol/services/ReportCommands.h"
#include "servers/village/AllVillageRequests.h"
#include "servers/village/BotRecords.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/LostEntries.h"
#include "village/session/TrainingBattles.h"
#include "village/session/VillageStatisticsController.h"

// The player's profile and account, and what they see of other players.

namespace GameServers {

namespace {

using ZR::MetagameService::RateInfo;

// ---- The account. Passwords are never stored in plain text.

/// Calls `action` once the passwords in the player's message are hashed.
void HashPasswordsThen(const VillageRequest& context, PlainPasswords passwords,
                       const std::function<void(const VillageRequest&, const HashedPasswords&)>& action) {
    // The callback may run after the handler has returned, so it holds its own references to the
    // host and the message and a copy of `action`. The old context isn't captured, because it may
    // no longer exist by then.
    const auto proceed = [host = base::Ref(&context.Host), request = base::Ref(&context.Message),
                          action](const HashedPasswords& hashed) {
        // Handles the same message a second time to get a fresh context. `action` must use this
        // one for the village and the answer, not the context that the handler was called with.
        host->HandleRequest(*request, [&](const VillageRequest& newContext) { action(newContext, hashed); });
    };
    context.Realm.Accounts->HashPasswords(base::Ref(&context.Message), std::move(passwords), proceed);
}

/// Notifies the client of removed links to social networks. A new password removes those that other devices created.
void SendRemovedLinks(const VillageRequest& context) {
    using ZR_Core::AccountDesc;
    // An account that isn't found counts as one without links.
    const AccountDesc current = context.Realm.Accounts->Find(context.Account).value_or(Account()).Info;
    // The pointers to members let the same code serve three networks, whose links are different
    // fields of AccountDesc and whose messages have different types.
    const auto notify = [&]<class M>(std::string AccountDesc::*link, std::string M::*field, TextMessage reason) {
        // Updates the village's copy of the link and compares its previous value with the
        // account's. If the village had "123" and the account now has "", the copy becomes "" and
        // the client gets an empty link with the reason; if both are equal, nothing is sent.
        if (std::exchange(context.Village.AccountDesc.*link, current.*link) == current.*link) return;
        context.Village.Send<M>([&](M& message) {
            message.Error = reason;
            message.*field = current.*link;
        });
    };
    using enum TextMessage;
    notify(&AccountDesc::FacebookID, &CmdLinkFacebookAnswerDesc::FacebookID, FacebookAccoundNotExist);
    notify(&AccountDesc::VKID, &CmdLinkVKAnswerDesc::VKID, VKAccoundNotExist);
    notify(&AccountDesc::GameCenterID, &CmdLinkGameCenterAnswerDesc::GameCenterID, GameCenterAccountNotExist);
}

void ChangePassword(const VillageRequest& context, const CmdChangePasswordDesc& request) {
    // All three passwords arrive encrypted. They are decrypted here, before the hashing starts, so
    // that the callback doesn't need `request`.
    const std::string old = DecryptPassword(request.OldPassword), next = DecryptPassword(request.NewPassword),
                      confirmation = DecryptPassword(request.ConfirmNewPassword);
    // The stored hash goes along with the old and the new password. The confirmation isn't hashed;
    // it is only passed on to Accounts->ChangePassword.
    const PlainPasswords passwords{context.Realm.Accounts->GetPasswordHash(context.Account), old, next};
    // Captures the passwords by value, because the local variables may be gone when this runs.
    HashPasswordsThen(context, passwords, [=](const VillageRequest& newContext, const HashedPasswords& hashed) {
        const TextMessage result = newContext.Realm.Accounts->ChangePassword(
            newContext.Account, old, next, confirmation, hashed, newContext.Host.DeviceOf(newContext.Account));
        // The answer is sent before any messages about removed links. Those are checked for after
        // a failure too, but nothing is sent while the links are unchanged.
        newContext.Answer<CmdChangePasswordAnswerDesc>([&](auto& answer) { answer.Answer = result; });
        SendRemovedLinks(newContext);
    });
}
// Works in two steps like ChangePassword, but there is no old password to check, so only the new
// one is hashed.
void LinkMail(const VillageRequest& context, const CmdLinkMailDesc& request) {
    const std::string next = DecryptPassword(request.NewPassword);
    HashPasswordsThen(context, {.NewPassword = next},
                      [mail = request.Mail, next](const VillageRequest& newContext, const HashedPasswords& hashed) {
                          const TextMessage error = newContext.Realm.Accounts->LinkMail(
                              newContext.Account, mail, next, hashed, newContext.Host.DeviceOf(newContext.Account));
                          // The address is returned even with an error, so the client has to look
                          // at Error to know whether it was linked.
                          newContext.Answer<CmdLinkMailAnswerDesc>([&](auto& answer) {
                              answer.Error = error;
                              answer.Mail = mail;
                          });
                          SendRemovedLinks(newContext);
                      });
}
// Needs no hashing here, so unlike the other requests about passwords it is answered at once, in
// the original context.
void ForgotPassword(const VillageRequest& context, const CmdForgotPasswordDesc& request) {
    context.Answer<CmdForgotPasswordAnswerDesc>([&](auto& answer) {
        answer.Error = context.Realm.Accounts->ForgotPassword(request.Mail);
        answer.Mail = request.Mail;
    });
}

/// Also adds the link to the player's village, and completes the task to link an account.
TextMessage LinkNetwork(const VillageRequest& context) {
    // The identity is taken from the message as a whole, which is why the handlers for the
    // different networks can share this function and pass only their context.
    const Identity identity = GetSenderIdentity(context.Message);
    const TextMessage error =
        context.Realm.Accounts->LinkNetwork(context.Account, identity, context.Host.DeviceOf(context.Account));
    // After an error, neither the link in the village nor the task changes.
    if (error != TextMessage::None) return error;
    // Id is a pointer to a member of AccountDesc and may be null; then no link is copied, but the
    // task still counts. The copy has to match the account, because SendRemovedLinks reports any
    // difference as a removed link.
    if (identity.Network->Id) context.Village.AccountDesc.*identity.Network->Id = identity.Id;
    context.Village.SocialNetworkConnected();
    return error;
}
void LinkFacebook(const VillageRequest& context, const CmdLinkFacebookDesc&) {
    context.Answer<CmdLinkFacebookAnswerDesc>([&](auto& answer) {
        // This has to come before the link is read, since LinkNetwork updates the village's copy
        // of it.
        answer.Error = LinkNetwork(context);
        answer.FacebookID = context.Village.AccountDesc.FacebookID; // the account's current link, even after an error
    });
}
void LinkGameCenter(const VillageRequest& context, const CmdLinkGameCenterDesc&) {
    context.Answer<CmdLinkGameCenterAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(context);
        answer.GameCenterID = context.Village.AccountDesc.GameCenterID;
    });
}
void LinkApple(const VillageRequest& context, const CmdLinkAppleDesc& request) {
    context.Answer<CmdLinkAppleAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(context);
        // Unlike the other two networks, this one returns what the client sent, and only after a
        // success. After an error the field keeps its default.
        if (answer.Error == TextMessage::None) answer.AppleCredentials = request.AppleCredentials;
    });
}

void DeleteAccount(const VillageRequest& context, const CmdDeleteAccountDesc&) {
    using enum DeleteAccountDisallowReason;
    const auto group = context.Realm.Groups->FindByMember(context.Account);
    // A group in which the player is alone doesn't prevent the deletion.
    const bool isInGroup = group && group->Desc.Players.Count() > 1;
    // The order matters: DeleteAccount is called only if the player isn't in a group with others.
    // In a group of two the reason is InBattleGroup and nothing is deleted; otherwise a failed
    // deletion is reported as ClanLeader.
    const auto reason = isInGroup ? InBattleGroup : context.Realm.DeleteAccount(context.Account) ? None : ClanLeader;
    context.Answer<CmdDeleteAccountAnswerDesc>([&](auto& answer) { answer.DisallowReason = reason; });
    // The connection isn't owned by the message and may be closed already, so `client` can be
    // null.
    const auto client = base::As<BX::Network::ClientNetworkConnection>(context.Message.ReceiveInfo().Connection.Lock());
    // The account is gone, and the client disconnects as soon as it has the answer.
    if (client && reason == None) client->StopListening();
}

// ---- Name and appearance

void ChangeName(const VillageRequest& context, const CmdChangeNameDesc& request) {
    const ResourceType currency = Rules().RenameAccountCostResourceType;
    // The cost is read before the name changes, so that the answer shows the price that applied to
    // this change.
    const int32_t cost = context.Village.RenameCost();
    // A name that doesn't pass is a normal outcome: the client gets the error together with the
    // price, and nothing is charged. Whether the player can pay is checked only for a valid name.
    const TextMessage error = context.Village.ValidateChangeName(request.NewName);
    if (error == TextMessage::None) {
        context.Require(context.Village.CanPayForRename(), "not enough gold");
        context.Village.ChangeName(request.NewName, currency, cost, /*fromCard*/ false);
    }
    context.Answer<CmdChangeNameAnswerDesc>([&](auto& answer) {
        answer.NewName = request.NewName;
        answer.Answer = error;
        answer.CostResourceType = currency;
        answer.Cost = cost;
    });
}
void ChangeAvatar(const VillageRequest& context, const CmdChangeAvatarDesc& request) {
    // The type and the address are checked together, before either of them is stored, because they
    // are only meaningful as a pair.
    context.Require(HostVillage::IsAvatarAllowed(request.Type, request.AvatarUrl), "this avatar isn't allowed");
    context.Village.PlayerDesc.Avatar = request.Type;
    context.Village.PlayerDesc.AvatarUrl = request.AvatarUrl;
}
void ChangeInput(const VillageRequest& context, const CmdChangeInputTypeDesc& request) {
    context.Village.PlayerDesc.InputType = request.Type;
}
void ChangeCamera(const VillageRequest& context, const CmdChangeCameraInputTypeDesc& request) {
    context.Village.PlayerDesc.CameraInputType = request.Type;
}
/// Sent by clients if IsInputTypesValid isn't set yet.
void InitInputTypes(const VillageRequest& context, const CmdSetValidInputTypesDesc& request) {
    context.Village.PlayerDesc.CameraInputType = request.CameraInputType;
    context.Village.PlayerDesc.InputType = request.InputType;
    context.Village.PlayerDesc.IsInputTypesValid = true;
}
void MarkStatusSeen(const VillageRequest& context, const CmdConfirmChangeVIPStatusDesc&) {
    context.Owner.UpdatePrevVIPPoints();
}

// ---- Other players

std::optional<VillageSessionDesc> VillageOf(const VillageRequest& context, int32_t account) {
    const auto owner = context.Realm.Accounts->Find(account);
    // The player's own account needs no check. For anybody else, a missing or cleared account
    // means that there is no village to show, and callers fall back to the player's card or an
    // empty answer.
    if (account != context.Account && (!owner || owner->Info.IsCleared)) return {};
    // The player's own village is packed from memory, because Load returns the last saved state,
    // which lacks the changes made since then.
    VillageSessionDesc village =
        account == context.Account ? context.Village.Packed() : context.Realm.Villages->Load(account);
    // Works on the local copy, so the village in memory keeps these entries.
    RemoveUnknownEntries(village);
    return village;
}

void GetPlayer(const VillageRequest& context, const CmdGetPlayerInfoDesc& request) {
    const auto village = VillageOf(context, request.AccountID);
    context.Answer<CmdGetPlayerInfoAnswerDesc>([&](auto& answer) {
        // Set first, so that the answer names the requested player even if neither a village nor a
        // card is found. If there is a village, the whole Info is replaced in the next step.
        answer.Info.AccountID = request.AccountID;
        if (village) {
            answer.Info = village->PlayerInfo;
            answer.Info.BlackListedAccountIds.Clear(); // private
        } else if (const auto bot = context.Realm.Players->Find(request.AccountID)) {
            // Only these fields are filled from the card; the rest of Info keeps its defaults.
            answer.Info.Name = bot->Name;
            answer.Info.Avatar = bot->AvatarType;
            answer.Info.BattlePoints = bot->BattlePoints;
            answer.Info.LeagueDesc.Trophies = bot->Trophies;
        }
    });
}

// Copies everything about heroes and their equipment from a packed village. GetStatistics uses it
// for people and for bots, so both kinds of profile have the same parts.
void FillHeroes(CmdGetPlayerStatisticInfoAnswerDesc& answer, const VillageSessionDesc& village) {
    answer.Characters = village.Characters;
    answer.CharacterLevelUps = village.CharacterLevelUps;
    answer.PlayerEquipmentItems = village.PlayerEquipmentItems;
    answer.PlayerCharactersEquipment = village.PlayerCharactersEquipment;
    answer.PlayerCharactersDefaultEquipment = village.PlayerCharactersDefaultEquipment;
    answer.PlayerCharactersEquipmentItems = village.PlayerCharactersEquipmentItems;
}

bool IsLike(const RateInfo& rating) {
    // Relies on the order of the enum: every value from LikeStrongPlayer to Like counts as a like.
    // A new value that is inserted between them would count too.
    return rating.Type >= RateAccountType::LikeStrongPlayer && rating.Type <= RateAccountType::Like;
}
void GetStatistics(const VillageRequest& context, const CmdGetPlayerStatisticInfoDesc& request) {
    const auto village = VillageOf(context, request.AccountID);
    // Without a card the default one is used, so an unknown player gets an answer with default
    // values instead of none.
    const auto card = context.Realm.Players->Find(request.AccountID).value_or(PlayerCard());
    context.Answer<CmdGetPlayerStatisticInfoAnswerDesc>([&](auto& answer) {
        ZR_Core::PlayerStatisticInfoDesc& info = answer.StatisticInfo;
        info.AccountID = request.AccountID;
        info.Name = card.Name;
        info.BattlePoints = card.BattlePoints;
        info.Avatar = card.AvatarType;
        info.AvatarUrl = card.AvatarUrl;
        info.CurrentRingType = card.CurrentRingType;
        info.LeagueDesc.Trophies = card.Trophies;
        // This works for bots as well, because AddRating saves the ratings they receive under
        // their account number, like those of people.
        answer.LikesCount = context.Realm.Villages->GetServerData(request.AccountID).Ratings.FindAll(IsLike).Count();
        if (!village) {
            answer.StatisticDesc = MakeBattleStatistics(card);
            answer.VillageStatisticDesc = MakeVillageStatistics(card);
            // Has to follow the assignment above, which replaces the whole record including the
            // rank.
            answer.VillageStatisticDesc.TotalBestGeneralRank = context.Realm.Rankings->RankOf(request.AccountID);
            // Ends here for cards without heroes, which also keeps the division below from having
            // a divisor of zero.
            if (card.CharactersCount <= 0) return;
            // Packs the village after the heroes are created, so that the result contains them.
            // Modify passes this result on to its caller.
            const auto packWithHeroes = [&](HostVillage& hostVillage) {
                CreateBotHeroes(card, hostVillage);
                return hostVillage.Packed();
            };
            // Modify also saves the bot's village, so a request that only seems to read can write
            // to the store.
            FillHeroes(answer, context.Realm.Villages->Modify(card.AccountId, packWithHeroes));
            // The card has just a total, which is divided evenly: with a Metascore of 900 and 3
            // characters, each hero shows 300.
            for (auto& hero : answer.Characters) hero.Metascore = card.Metascore / card.CharactersCount;
            return;
        }
        info.AdditionalCharacterSlotsCount = village->VillageDesc.AdditionalCharacterSlotsCount;
        info.BattlePassDesc = village->VillageDesc.BattlePassDesc;
        // Copies the whole league record first; the trophies are replaced afterwards, and would be
        // lost in the opposite order.
        info.LeagueDesc = village->VillageDesc.LeagueDesc;
        info.LeagueDesc.Trophies = card.Trophies; // as in the rankings, even if the player hasn't logged in this season
        answer.StatisticDesc = village->Statistic;
        answer.VillageStatisticDesc = village->VillageStatistic;
        // The rank comes from the current rankings and replaces the one in the copied statistics.
        answer.VillageStatisticDesc.TotalBestGeneralRank = context.Realm.Rankings->RankOf(request.AccountID);
        FillHeroes(answer, *village);
    });
}

/// Returns a player's global rank. Despite the message's name, nothing is updated.
void GetPosition(const VillageRequest& context, const CmdUpdatePlayerStatisticDesc& request) {
    const int32_t rank = context.Realm.Rankings->RankOf(request.PlayerID);
    context.Answer<CmdUpdatePlayerStatisticAnswerDesc>([&](auto& answer) {
        // Both positions get the same number, for example 7 and 7, so the answer never shows a
        // rise or fall.
        answer.GlobalPlayerLeaderboardPosition = {request.PlayerID, /*LastPosition*/ rank, /*CurPosition*/ rank};
    });
}

void GetLeaderboard(const VillageRequest& context, const CmdGetLeaderboardDesc& request) {
    context.Answer<CmdGetLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Leaderboard = context.Realm.Rankings->BestPlayers(context.Account, request.IsGlobal, request.IsTrophies);
        // Passes the info of each entry through PlayerInfoFor and puts the result in its place.
        // The moved value isn't used again before it is overwritten.
        for (auto& player : answer.Leaderboard) player.BaseInfo = PlayerInfoFor(context, std::move(player.BaseInfo));
    });
}
// Both requests for the previous season's leaders get this same type of answer; only the flag
// decides which list it contains.
void SendLeaders(const VillageRequest& context, bool isGlobal) {
    context.Answer<CmdGetPreviousSeasonLeadersAnswerDesc>([&](auto& answer) {
        answer.PreviousSeasonLeaders = context.Realm.Rankings->PreviousLeaders(context.Account, isGlobal);
    });
}
void GetPreviousLeaders(const VillageRequest& context, const CmdGetPreviousSeasonLeadersDesc&) {
    SendLeaders(context, /*isGlobal*/ true);
}
void GetLocalLeaders(const VillageRequest& context, const CmdGetLocalPreviousSeasonLeadersDesc&) {
    SendLeaders(context, /*isGlobal*/ false);
}

// ---- Players rate each other, once after each battle that they have fought together

/// Always true for bots, because battles are stored with the accounts of people only.
bool HasParticipated(const ZR::MetagameService::BattleResult& battle, int32_t account) {
    return ZR_Core::IsBotAccount(account) || battle.Team1Accounts.Contains(account) ||
           battle.Team2Accounts.Contains(account);
}

/// Returns false if the player has already rated the other player for this battle, or the other player doesn't exist.
bool AddRating(const VillageRequest& context, const RateInfo& rating) {
    // Accepts bots too. Without this check, Modify would create and save a village for any number
    // that a client sends.
    if (!context.Realm.Players->Find(rating.ReceiverAccountID)) return false;
    // The receiver may be offline. Their village is then loaded, and the rating is kept there
    // until they ask for it.
    return context.Realm.Villages->Modify(rating.ReceiverAccountID, [&](HostVillage& village) {
        // The type isn't compared, so a rating can't be replaced later: after a like for battle 5,
        // another rating of any type from the same sender for battle 5 is refused. The receiver
        // needs no comparison, because the list is their own.
        const bool isDuplicate = village.ServerData.Ratings.Exists([&](const auto& existing) {
            return existing.BattleID == rating.BattleID && existing.SenderAccountID == rating.SenderAccountID;
        });
        if (isDuplicate) return false;
        village.ServerData.Ratings.Add(rating);
        village.Send<CmdRateInfoDesc>([&](auto& message) { message.Info.Add(rating); });
        return true;
    });
}

void Rate(const VillageRequest& context, const CmdRateAccountsDesc& request) {
    int32_t likes = 0;
    for (const ZR_Core::RateAccountDesc& rating : request.Descs) {
        // Looks only among the sender's own replays, so a battle that is no longer in that list
        // can't be rated.
        const auto* battle =
            context.Village.ReplayDescs.Find([&](auto& candidate) { return candidate.BattleId == rating.BattleID; });
        // Skips single entries instead of refusing the whole message, so the valid ones still
        // count. The last condition excludes numbers that aren't values of the enum.
        if (!battle || rating.ReceiverAccountID == context.Account ||
            !HasParticipated(*battle, rating.ReceiverAccountID) || base::EnumName(rating.Type).empty())
            continue;
        // The sender's number and name come from the context, not from the message, so a player
        // can only rate in their own name.
        const RateInfo info{.BattleID = rating.BattleID,
                            .SenderAccountID = context.Account,
                            .ReceiverAccountID = rating.ReceiverAccountID,
                            .Type = rating.Type,
                            .SenderName = context.Village.PlayerName()};
        // AddRating has to be the first operand, because ratings that aren't likes must be stored
        // as well. Two new likes, a repeated one and a dislike give 2.
        if (AddRating(context, info) && IsLike(info)) ++likes;
    }
    if (likes > 0) context.Owner.VillageStatisticsController->GivenLikes(likes);
}
void GetRatings(const VillageRequest& context, const CmdGetRateInfoDesc&) {
    context.Answer<CmdRateInfoDesc>([&](auto& answer) {
        answer.Info = context.Village.ServerData.Ratings; // the profile counts all of them
    });
}
void MarkRatingsSeen(const VillageRequest& context, const CmdSetRateInfoViewedDesc& request) {
    // A rating that has been seen stays so, even if the message doesn't mention it. Entries that
    // match no rating have no effect, and the client gets no answer.
    for (RateInfo& rating : context.Village.ServerData.Ratings)
        rating.IsViewed = rating.IsViewed || request.Info.Exists([&](const RateInfo& viewed) {
            return viewed.BattleID == rating.BattleID && viewed.SenderAccountID == rating.SenderAccountID;
        });
}

// ---- Replays

void GetReplay(const VillageRequest& context, const CmdGetReplayRequestDesc& request) {
    // This pointer may be null. Every replay is then reported as deleted, just like one that can't
    // be found.
    const auto& replays = context.Realm.Replays;
    std::optional<base::Bytes> replay = replays ? replays->Watch(request.BattleID) : std::nullopt;
    context.Answer<CmdGetReplayAnswerDesc>([&](auto& answer) {
        answer.ResponseCode = replay ? CmdGetReplayResponseCode::Success : CmdGetReplayResponseCode::ReplayDeleted;
        if (replay) answer.ReplayData = std::move(*replay);
    });
}
void GetReplays(const VillageRequest& context, const CmdGetPlayerReplayInfosRequestDesc& request) {
    const auto village = VillageOf(context, request.PlayerID);
    context.Answer<CmdGetPlayerReplayInfosAnswerDesc>([&](auto& answer) {
        // If there is no village, the list stays empty, and the client still gets its answer.
        if (village) answer.ReplayInfos = village->ReplayDescs;
    });
}
void GetReplayViews(const VillageRequest& context, const CmdGetReplayViewsRequestDesc& request) {
    // Limits the work for one message, since each battle needs its own lookup.
    context.Require(request.BattleIDs.Count() <= 1000, "too many battles");
    context.Answer<CmdGetReplayViewsAnswerDesc>([&](auto& answer) {
        // Battles without a view count are left out, so the answer can be shorter than the
        // request. That is why each entry contains the battle's number.
        if (const auto& replays = context.Realm.Replays)
            for (const int32_t battle : request.BattleIDs)
                if (const auto views = replays->FindViews(battle)) answer.Views.Add({battle, views->Count});
    });
}

// ---- Friends from social networks

void RecordInvitedFriends(const VillageRequest& context, const CmdInvitedSocialFriendsDesc& request) {
    // A reference to the village's own list, so that added friends are saved with the village.
    BXList<base::Decimal>& invitedFriends = context.Village.ServerData.InvitedOutside;
    const int32_t maximum = Rules().MaxCountInvitedSocialFriends;
    // Both networks share one list and one maximum, and friends who are already listed don't count
    // again. If the maximum is 10 and 9 are stored, only the first of two new friends is added and
    // the other is dropped without an error.
    for (const auto* friends : {&request.InvitesFacebook, &request.InvitesVK})
        for (const base::Decimal& id : *friends)
            if (invitedFriends.Count() < maximum && !invitedFriends.Contains(id)) invitedFriends.Add(id);
    // Passes the total of all requests so far, not the number of friends in this message.
    context.Village.InvitedSocialFriendsController->SetInvitesCount(invitedFriends.Count());
    context.Answer<CmdInvitedSocialFriendsAnswerDesc>(
        [&](auto& answer) { answer.InvitesCount = invitedFriends.Count(); });
}
/// The count can only grow by one at a time.
void SetInvitedVKCount(const VillageRequest& context, const CmdUpdateVKInviteFriendsCountDesc& request) {
    // With a current count of 4, values from 0 to 5 are accepted and 6 is refused.
    context.Require(request.Count >= 0 && request.Count <= context.Owner.VKInvitedFriendsCount + 1,
                    "the count can only grow by one");
    context.Village.UpdateVKInviteFriendsCount(request.UpdateTime, request.Count);
}

// ---- Messages without much effect

void SaveVillage(const VillageRequest&, const CmdSaveVillageDesc&) {}        // it is saved anyway
void IgnoreProfile(const VillageRequest&, const CmdGetProfileAnswerDesc&) {} // these servers never ask for it
void IgnoreReport(const VillageRequest&, const CmdProblemReportDesc&) {}     // the class Reports stores it
void HandleLogEvent(const VillageRequest& context, const CmdLogEventDesc& event) {
    // Only the end of a training battle has an effect here. Other events are just answered, with
    // an empty message.
    if (event.LogEventData.EventName == TrainingBattles::EndEventName)
        TrainingBattles::CountBattle(*context.Village.TutorialController);
    context.Answer();
}

// A handler must be listed here to be reached, including those that do nothing.
constexpr VillageRequestHandler AllProfileRequests[] = {
    HandlerFor<ChangePassword>,    HandlerFor<LinkMail>,
    HandlerFor<ForgotPassword>,    HandlerFor<LinkFacebook>,
    HandlerFor<LinkGameCenter>,    HandlerFor<LinkApple>,
    HandlerFor<DeleteAccount>,     HandlerFor<ChangeName>,
    HandlerFor<ChangeAvatar>,      HandlerFor<ChangeInput>,
    HandlerFor<ChangeCamera>,      HandlerFor<InitInputTypes>,
    HandlerFor<MarkStatusSeen>,    HandlerFor<GetPlayer>,
    HandlerFor<GetStatistics>,     HandlerFor<GetPosition>,
    HandlerFor<GetLeaderboard>,    HandlerFor<GetPreviousLeaders>,
    HandlerFor<GetLocalLeaders>,   HandlerFor<Rate>,
    HandlerFor<GetRatings>,        HandlerFor<MarkRatingsSeen>,
    HandlerFor<GetReplay>,         HandlerFor<GetReplays>,
    HandlerFor<GetReplayViews>,    HandlerFor<RecordInvitedFriends>,
    HandlerFor<SetInvitedVKCount>, HandlerFor<SaveVillage>,
    HandlerFor<IgnoreProfile>,     HandlerFor<IgnoreReport>,
    HandlerFor<HandleLogEvent>,
};

}

// The span refers to a constant array that exists as long as the program, so callers may keep it.
std::span<const VillageRequestHandler> ProfileRequests() { return AllProfileRequests; }

}
