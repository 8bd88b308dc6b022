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

DESCRIBE(Replay, Data, Views)

namespace {

using ZR::MetagameService::RateInfo;

// ---- The account. Passwords are never stored in plain text.

/// Calls `deed` once the passwords in the player's message are hashed.
void HashPasswordsThen(const VillageRequest& at, PlainPasswords written,
                       const std::function<void(const VillageRequest&, const HashedPasswords&)>& deed) {
    const auto goOn = [host = base::Ref(&at.Host), wish = base::Ref(&at.Message), deed](const HashedPasswords& hashed) {
        host->HandleRequest(*wish, [&](const VillageRequest& later) { deed(later, hashed); });
    };
    at.Realm.Accounts->HashPasswords(base::Ref(&at.Message), std::move(written), goOn);
}

/// Notifies the client of links that a new password has removed.
void SendRemovedLinks(const VillageRequest& at) {
    using ZR_Core::AccountDesc;
    const AccountDesc now = at.Realm.Accounts->Find(at.Account).value_or(Account()).Info;
    const auto tell = [&]<class M>(std::string AccountDesc::*link, std::string M::*told, TextMessage why) {
        if (std::exchange(at.Village.AccountDesc.*link, now.*link) == now.*link) return;
        at.Village.Send<M>([&](M& message) {
            message.Error = why;
            message.*told = now.*link;
        });
    };
    using enum TextMessage;
    tell(&AccountDesc::FacebookID, &CmdLinkFacebookAnswerDesc::FacebookID, FacebookAccoundNotExist);
    tell(&AccountDesc::VKID, &CmdLinkVKAnswerDesc::VKID, VKAccoundNotExist);
    tell(&AccountDesc::GameCenterID, &CmdLinkGameCenterAnswerDesc::GameCenterID, GameCenterAccountNotExist);
}

void ChangePassword(const VillageRequest& at, const CmdChangePasswordDesc& wish) {
    const std::string old = DecryptPassword(wish.OldPassword), next = DecryptPassword(wish.NewPassword),
                      again = DecryptPassword(wish.ConfirmNewPassword);
    const PlainPasswords written{at.Realm.Accounts->GetPasswordHash(at.Account), old, next};
    HashPasswordsThen(at, written, [=](const VillageRequest& later, const HashedPasswords& hashed) {
        const TextMessage result = later.Realm.Accounts->ChangePassword(later.Account, old, next, again, hashed,
                                                                        later.Host.DeviceOf(later.Account));
        later.Answer<CmdChangePasswordAnswerDesc>([&](auto& answer) { answer.Answer = result; });
        SendRemovedLinks(later);
    });
}
void LinkMail(const VillageRequest& at, const CmdLinkMailDesc& wish) {
    const std::string next = DecryptPassword(wish.NewPassword);
    HashPasswordsThen(at, {.NewPassword = next},
                      [mail = wish.Mail, next](const VillageRequest& later, const HashedPasswords& hashed) {
                          const TextMessage error = later.Realm.Accounts->LinkMail(later.Account, mail, next, hashed,
                                                                                   later.Host.DeviceOf(later.Account));
                          later.Answer<CmdLinkMailAnswerDesc>([&](auto& answer) {
                              answer.Error = error;
                              answer.Mail = mail;
                          });
                          SendRemovedLinks(later);
                      });
}
void ForgotPassword(const VillageRequest& at, const CmdForgotPasswordDesc& wish) {
    at.Answer<CmdForgotPasswordAnswerDesc>([&](auto& answer) {
        answer.Error = at.Realm.Accounts->ForgotPassword(wish.Mail);
        answer.Mail = wish.Mail;
    });
}

/// Also adds the link to the player's village, and completes the task of creating one.
TextMessage LinkNetwork(const VillageRequest& at) {
    const Identity who = GetSenderIdentity(at.Message);
    const TextMessage error = at.Realm.Accounts->LinkNetwork(at.Account, who, at.Host.DeviceOf(at.Account));
    if (error != TextMessage::None) return error;
    if (who.Network->Id) at.Village.AccountDesc.*who.Network->Id = who.Id;
    at.Village.SocialNetworkConnected();
    return error;
}
void LinkFacebook(const VillageRequest& at, const CmdLinkFacebookDesc&) {
    at.Answer<CmdLinkFacebookAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(at);
        answer.FacebookID = at.Village.AccountDesc.FacebookID; // the account's current link, even after an error
    });
}
void LinkGameCenter(const VillageRequest& at, const CmdLinkGameCenterDesc&) {
    at.Answer<CmdLinkGameCenterAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(at);
        answer.GameCenterID = at.Village.AccountDesc.GameCenterID;
    });
}
void LinkApple(const VillageRequest& at, const CmdLinkAppleDesc& wish) {
    at.Answer<CmdLinkAppleAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(at);
        if (answer.Error == TextMessage::None) answer.AppleCredentials = wish.AppleCredentials;
    });
}

void DeleteAccount(const VillageRequest& at, const CmdDeleteAccountDesc&) {
    using enum DeleteAccountDisallowReason;
    const auto group = at.Realm.Groups->FindByMember(at.Account);
    const bool isInGroup = group && group->Desc.Players.Count() > 1;
    const auto reason = isInGroup ? InBattleGroup : at.Realm.DeleteAccount(at.Account) ? None : ClanLeader;
    at.Answer<CmdDeleteAccountAnswerDesc>([&](auto& answer) { answer.DisallowReason = reason; });
    const auto client = base::As<BX::Network::ClientNetworkConnection>(at.Message.ReceiveInfo().Connection.Lock());
    // The account is gone, and the client disconnects as soon as it has the answer.
    if (client && reason == None) client->StopListening();
}

// ---- Name and appearance

void ChangeName(const VillageRequest& at, const CmdChangeNameDesc& wish) {
    const ResourceType currency = Rules().RenameAccountCostResourceType;
    const int32_t cost = at.Village.RenameCost();
    const TextMessage error = at.Village.ValidateChangeName(wish.NewName);
    if (error == TextMessage::None) {
        at.Require(at.Village.CanPayForRename(), "not enough gold");
        at.Village.ChangeName(wish.NewName, currency, cost, false);
    }
    at.Answer<CmdChangeNameAnswerDesc>([&](auto& answer) {
        answer.NewName = wish.NewName;
        answer.Answer = error;
        answer.CostResourceType = currency;
        answer.Cost = cost;
    });
}
void ChangeAvatar(const VillageRequest& at, const CmdChangeAvatarDesc& wish) {
    at.Require(HostVillage::IsAvatarAllowed(wish.Type, wish.AvatarUrl), "no such picture");
    at.Village.PlayerDesc.Avatar = wish.Type;
    at.Village.PlayerDesc.AvatarUrl = wish.AvatarUrl;
}
void ChangeInput(const VillageRequest& at, const CmdChangeInputTypeDesc& wish) {
    at.Village.PlayerDesc.InputType = wish.Type;
}
void ChangeCamera(const VillageRequest& at, const CmdChangeCameraInputTypeDesc& wish) {
    at.Village.PlayerDesc.CameraInputType = wish.Type;
}
void SetInput(const VillageRequest& at, const CmdSetValidInputTypesDesc& wish) {
    at.Village.PlayerDesc.CameraInputType = wish.CameraInputType;
    at.Village.PlayerDesc.InputType = wish.InputType;
    at.Village.PlayerDesc.IsInputTypesValid = true;
}
void MarkStatusSeen(const VillageRequest& at, const CmdConfirmChangeVIPStatusDesc&) { at.Owner.UpdatePrevVIPPoints(); }

// ---- Other players

std::optional<VillageSessionDesc> VillageOf(const VillageRequest& at, int32_t account) {
    const auto known = at.Realm.Accounts->Find(account);
    if (account != at.Account && (!known || known->Info.IsCleared)) return {};
    VillageSessionDesc village = account == at.Account ? at.Village.Packed() : at.Realm.Villages->Load(account);
    RemoveUnknownEntries(village);
    return village;
}

void GetPlayer(const VillageRequest& at, const CmdGetPlayerInfoDesc& wish) {
    const auto village = VillageOf(at, wish.AccountID);
    at.Answer<CmdGetPlayerInfoAnswerDesc>([&](auto& answer) {
        answer.Info.AccountID = wish.AccountID;
        if (village) {
            answer.Info = village->PlayerInfo;
            answer.Info.BlackListedAccountIds.Clear(); // private
        } else if (const auto bot = at.Realm.Players->Find(wish.AccountID)) {
            answer.Info.Name = bot->Name;
            answer.Info.Avatar = bot->AvatarType;
            answer.Info.BattlePoints = bot->BattlePoints;
            answer.Info.LeagueDesc.Trophies = bot->Trophies;
        }
    });
}

void FillHeroes(CmdGetPlayerStatisticInfoAnswerDesc& answer, const VillageSessionDesc& village) {
    answer.Characters = village.Characters;
    answer.CharacterLevelUps = village.CharacterLevelUps;
    answer.PlayerEquipmentItems = village.PlayerEquipmentItems;
    answer.PlayerCharactersEquipment = village.PlayerCharactersEquipment;
    answer.PlayerCharactersDefaultEquipment = village.PlayerCharactersDefaultEquipment;
    answer.PlayerCharactersEquipmentItems = village.PlayerCharactersEquipmentItems;
}

bool IsLike(const RateInfo& rating) {
    return rating.Type >= RateAccountType::LikeStrongPlayer && rating.Type <= RateAccountType::Like;
}
void GetStatistics(const VillageRequest& at, const CmdGetPlayerStatisticInfoDesc& wish) {
    const auto village = VillageOf(at, wish.AccountID);
    const auto card = at.Realm.Players->Find(wish.AccountID).value_or(PlayerCard());
    at.Answer<CmdGetPlayerStatisticInfoAnswerDesc>([&](auto& answer) {
        ZR_Core::PlayerStatisticInfoDesc& info = answer.StatisticInfo;
        info.AccountID = wish.AccountID;
        info.Name = card.Name;
        info.BattlePoints = card.BattlePoints;
        info.Avatar = card.AvatarType;
        info.AvatarUrl = card.AvatarUrl;
        info.CurrentRingType = card.CurrentRingType;
        info.LeagueDesc.Trophies = card.Trophies;
        answer.LikesCount = at.Realm.Villages->NotesOf(wish.AccountID).Ratings.FindAll(IsLike).Count();
        if (!village) {
            answer.StatisticDesc = MakeBattleStatistics(card);
            answer.VillageStatisticDesc = MakeVillageStatistics(card);
            answer.VillageStatisticDesc.TotalBestGeneralRank = at.Realm.Rankings->RankOf(wish.AccountID);
            if (card.CharactersCount <= 0) return;
            const auto look = [&](HostVillage& his) {
                CreateBotHeroes(card, his);
                return his.Packed();
            };
            FillHeroes(answer, at.Realm.Villages->Modify(card.AccountId, look));
            for (auto& hero : answer.Characters) hero.Metascore = card.Metascore / card.CharactersCount;
            return;
        }
        info.AdditionalCharacterSlotsCount = village->VillageDesc.AdditionalCharacterSlotsCount;
        info.BattlePassDesc = village->VillageDesc.BattlePassDesc;
        info.LeagueDesc = village->VillageDesc.LeagueDesc;
        info.LeagueDesc.Trophies = card.Trophies; // as in the rankings, even if the player hasn't logged in this season
        answer.StatisticDesc = village->Statistic;
        answer.VillageStatisticDesc = village->VillageStatistic;
        answer.VillageStatisticDesc.TotalBestGeneralRank = at.Realm.Rankings->RankOf(wish.AccountID);
        FillHeroes(answer, *village);
    });
}

void GetPosition(const VillageRequest& at, const CmdUpdatePlayerStatisticDesc& wish) {
    const int32_t place = at.Realm.Rankings->RankOf(wish.PlayerID);
    at.Answer<CmdUpdatePlayerStatisticAnswerDesc>([&](auto& answer) {
        answer.GlobalPlayerLeaderboardPosition = {wish.PlayerID, place, place};
    });
}

void GetLeaderboard(const VillageRequest& at, const CmdGetLeaderboardDesc& wish) {
    at.Answer<CmdGetLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Leaderboard = at.Realm.Rankings->BestPlayers(at.Account, wish.IsGlobal, wish.IsTrophies);
        for (auto& place : answer.Leaderboard) place.BaseInfo = CardFor(at, std::move(place.BaseInfo));
    });
}
void SendLeaders(const VillageRequest& at, bool isGlobal) {
    at.Answer<CmdGetPreviousSeasonLeadersAnswerDesc>(
        [&](auto& answer) { answer.PreviousSeasonLeaders = at.Realm.Rankings->PreviousLeaders(at.Account, isGlobal); });
}
void GetPreviousLeaders(const VillageRequest& at, const CmdGetPreviousSeasonLeadersDesc&) { SendLeaders(at, true); }
void GetLocalLeaders(const VillageRequest& at, const CmdGetLocalPreviousSeasonLeadersDesc&) { SendLeaders(at, false); }

// ---- Players rate each other, once after each battle that they have fought together

/// Always true for bots, because battles are stored with the accounts of people only.
bool HasParticipated(const ZR::MetagameService::BattleResult& battle, int32_t account) {
    return ZR_Core::IsBotAccount(account) || battle.Team1Accounts.Contains(account) ||
           battle.Team2Accounts.Contains(account);
}

/// Returns false if the player has already rated this battle, or the other player doesn't exist.
bool AddRating(const VillageRequest& at, const RateInfo& rating) {
    if (!at.Realm.Players->Find(rating.ReceiverAccountID)) return false;
    return at.Realm.Villages->Modify(rating.ReceiverAccountID, [&](HostVillage& village) {
        const bool isKnown = village.ServerData.Ratings.Exists([&](const auto& known) {
            return known.BattleID == rating.BattleID && known.SenderAccountID == rating.SenderAccountID;
        });
        if (isKnown) return false;
        village.ServerData.Ratings.Add(rating);
        village.Send<CmdRateInfoDesc>([&](auto& message) { message.Info.Add(rating); });
        return true;
    });
}

void Rate(const VillageRequest& at, const CmdRateAccountsDesc& wish) {
    int32_t likes = 0;
    for (const ZR_Core::RateAccountDesc& rating : wish.Descs) {
        const auto* battle =
            at.Village.ReplayDescs.Find([&](auto& known) { return known.BattleId == rating.BattleID; });
        if (!battle || rating.ReceiverAccountID == at.Account || !HasParticipated(*battle, rating.ReceiverAccountID) ||
            base::EnumName(rating.Type).empty())
            continue;
        const RateInfo info{.BattleID = rating.BattleID,
                            .SenderAccountID = at.Account,
                            .ReceiverAccountID = rating.ReceiverAccountID,
                            .Type = rating.Type,
                            .SenderName = at.Village.PlayerName()};
        if (AddRating(at, info) && IsLike(info)) ++likes;
    }
    if (likes > 0) at.Owner.VillageStatisticsController->GivenLikes(likes);
}
void GetRatings(const VillageRequest& at, const CmdGetRateInfoDesc&) {
    at.Answer<CmdRateInfoDesc>([&](auto& answer) {
        answer.Info = at.Village.ServerData.Ratings; // the profile counts all of them
    });
}
void MarkRatingsSeen(const VillageRequest& at, const CmdSetRateInfoViewedDesc& wish) {
    for (RateInfo& mine : at.Village.ServerData.Ratings)
        mine.IsViewed = mine.IsViewed || wish.Info.Exists([&](const RateInfo& seen) {
            return seen.BattleID == mine.BattleID && seen.SenderAccountID == mine.SenderAccountID;
        });
}

// ---- Replays

void GetReplay(const VillageRequest& at, const CmdGetReplayRequestDesc& wish) {
    std::optional<Replay> replay = at.Realm.Replays.Find(wish.BattleID);
    if (replay) {
        ++replay->Views;
        at.Realm.Replays.Put(wish.BattleID, *replay);
    }
    at.Answer<CmdGetReplayAnswerDesc>([&](auto& answer) {
        answer.ResponseCode = replay ? CmdGetReplayResponseCode::Success : CmdGetReplayResponseCode::ReplayDeleted;
        if (replay) answer.ReplayData = std::move(replay->Data);
    });
}
void GetReplays(const VillageRequest& at, const CmdGetPlayerReplayInfosRequestDesc& wish) {
    const auto village = VillageOf(at, wish.PlayerID);
    at.Answer<CmdGetPlayerReplayInfosAnswerDesc>([&](auto& answer) {
        if (village) answer.ReplayInfos = village->ReplayDescs;
    });
}
void GetReplayViews(const VillageRequest& at, const CmdGetReplayViewsRequestDesc& wish) {
    at.Require(wish.BattleIDs.Count() <= 1000, "too many");
    at.Answer<CmdGetReplayViewsAnswerDesc>([&](auto& answer) {
        for (const int32_t battle : wish.BattleIDs)
            if (const auto replay = at.Realm.Replays.Find(battle)) answer.Views.Add({battle, replay->Views});
    });
}

// ---- Friends from social networks

void RecordInvitedFriends(const VillageRequest& at, const CmdInvitedSocialFriendsDesc& wish) {
    BXList<base::Decimal>& known = at.Village.ServerData.InvitedOutside;
    const int32_t most = Rules().MaxCountInvitedSocialFriends;
    for (const auto* friends : {&wish.InvitesFacebook, &wish.InvitesVK})
        for (const base::Decimal& id : *friends)
            if (known.Count() < most && !known.Contains(id)) known.Add(id);
    at.Village.InvitedSocialFriendsController->SetInvitesCount(known.Count());
    at.Answer<CmdInvitedSocialFriendsAnswerDesc>([&](auto& answer) { answer.InvitesCount = known.Count(); });
}
/// The count can only grow by one at a time.
void SetInvitedVKCount(const VillageRequest& at, const CmdUpdateVKInviteFriendsCountDesc& wish) {
    at.Require(wish.Count >= 0 && wish.Count <= at.Owner.VKInvitedFriendsCount + 1, "too many at once");
    at.Village.UpdateVKInviteFriendsCount(wish.UpdateTime, wish.Count);
}

// ---- Messages without much effect

void SaveVillage(const VillageRequest&, const CmdSaveVillageDesc&) {} // it is saved anyway
void IgnoreProfile(const VillageRequest&, const CmdGetProfileAnswerDesc&) {}
void IgnoreReport(const VillageRequest&, const CmdProblemReportDesc&) {} // it is stored with the other reports
void HandleLogEvent(const VillageRequest& at, const CmdLogEventDesc& event) {
    if (event.LogEventData.EventName == TrainingBattles::EndEventName)
        TrainingBattles::Count(*at.Village.TutorialController);
    at.Answer();
}

constexpr VillageRequestHandler AllProfileRequests[] = {
    HandlerFor<ChangePassword>,    HandlerFor<LinkMail>,
    HandlerFor<ForgotPassword>,    HandlerFor<LinkFacebook>,
    HandlerFor<LinkGameCenter>,    HandlerFor<LinkApple>,
    HandlerFor<DeleteAccount>,     HandlerFor<ChangeName>,
    HandlerFor<ChangeAvatar>,      HandlerFor<ChangeInput>,
    HandlerFor<ChangeCamera>,      HandlerFor<SetInput>,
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

std::span<const VillageRequestHandler> ProfileRequests() { return AllProfileRequests; }

}
