/*
 * Answers the messages about a player's own profile and account, and about what he may see of
 * others. Each handler gets the message and a Visit, which leads to his own village and to the
 * services of the whole realm. Changes to the profile go into the village, while accounts, replays
 * and rankings are kept elsewhere. Handlers that need password hashes go on in a second Visit once
 * these are ready. Views of other players start from VillageOf, and can fall back on a card if it
 * returns nothing. The table at the end offers the handlers to the caller of ProfileRows.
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
#include "standin/village/BotRecords.h"
#include "standin/village/VillageRows.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/LostEntries.h"
#include "village/session/TrainingBattles.h"
#include "village/session/VillageStatisticsController.h"

// The player's profile and account, and what they see of other players.

namespace StandIn {

DESCRIBE(Replay, Data, Views)

namespace {

using ZR::MetagameService::RateInfo;

// ---- The account. Passwords are never stored in plain text.

/// Calls `deed` once the passwords in the player's message are hashed.
void HashFirst(const Visit& at, WrittenPasswords written,
               const std::function<void(const Visit&, const HashedPasswords&)>& deed) {
    // Host and Wish are held by Ref, as the hashes may come after this call has returned. The deed
    // then works with the new Visit that Serve passes on, and must not use the first one.
    const auto goOn = [host = base::Ref(&at.Host), wish = base::Ref(&at.Wish), deed](const HashedPasswords& hashed) {
        host->Serve(*wish, [&](const Visit& later) { deed(later, hashed); });
    };
    at.Realm.Accounts->HashFirst(base::Ref(&at.Wish), std::move(written), goOn);
}

/// Notifies the client of links that a new password has removed.
void TellLinks(const Visit& at) {
    using ZR_Core::AccountDesc;
    const AccountDesc now = at.Realm.Accounts->Find(at.Account).value_or(Account()).Info;
    const auto tell = [&]<class M>(std::string AccountDesc::*link, std::string M::*told, TextMessage why) {
        // Updates the village's copy and compares its previous value in one step, so a removed
        // link is told once; a link that hasn't changed sends nothing.
        if (std::exchange(at.Village.AccountDesc.*link, now.*link) == now.*link) return;
        at.Village.Tell<M>([&](M& message) {
            message.Error = why;
            message.*told = now.*link;
        });
    };
    using enum TextMessage;
    tell(&AccountDesc::FacebookID, &CmdLinkFacebookAnswerDesc::FacebookID, FacebookAccoundNotExist);
    tell(&AccountDesc::VKID, &CmdLinkVKAnswerDesc::VKID, VKAccoundNotExist);
    tell(&AccountDesc::GameCenterID, &CmdLinkGameCenterAnswerDesc::GameCenterID, GameCenterAccountNotExist);
}

void ChangePassword(const Visit& at, const CmdChangePasswordDesc& wish) {
    const std::string old = DecryptedPassword(wish.OldPassword), next = DecryptedPassword(wish.NewPassword),
                      again = DecryptedPassword(wish.ConfirmNewPassword);
    const WrittenPasswords written{at.Realm.Accounts->PasswordOf(at.Account), old, next};
    // The lambda copies the decrypted texts, as the local variables are gone if it runs after this
    // function has returned. The answer goes out before the news of removed links.
    HashFirst(at, written, [=](const Visit& later, const HashedPasswords& hashed) {
        const TextMessage result = later.Realm.Accounts->ChangePassword(later.Account, old, next, again, hashed,
                                                                        later.Host.DeviceOf(later.Account));
        later.Answer<CmdChangePasswordAnswerDesc>([&](auto& answer) { answer.Answer = result; });
        TellLinks(later);
    });
}
void LinkMail(const Visit& at, const CmdLinkMailDesc& wish) {
    const std::string next = DecryptedPassword(wish.NewPassword);
    HashFirst(at, {.Next = next}, [mail = wish.Mail, next](const Visit& later, const HashedPasswords& hashed) {
        const TextMessage error =
            later.Realm.Accounts->LinkMail(later.Account, mail, next, hashed, later.Host.DeviceOf(later.Account));
        later.Answer<CmdLinkMailAnswerDesc>([&](auto& answer) {
            answer.Error = error;
            answer.Mail = mail;
        });
        TellLinks(later);
    });
}
void ForgotPassword(const Visit& at, const CmdForgotPasswordDesc& wish) {
    at.Answer<CmdForgotPasswordAnswerDesc>([&](auto& answer) {
        answer.Error = at.Realm.Accounts->ForgotPassword(wish.Mail);
        answer.Mail = wish.Mail;
    });
}

/// Also adds the link to the player's village, and completes the task of creating one.
TextMessage LinkNetwork(const Visit& at) {
    // The identity comes from the message as a whole, not from a field that the handlers pass on,
    // so one function serves all three networks.
    const Identity who = IdentityOfSender(at.Wish);
    const TextMessage error = at.Realm.Accounts->LinkNetwork(at.Account, who, at.Host.DeviceOf(at.Account));
    // Leaves before the village is touched, so that it doesn't get a link which the account was
    // refused.
    if (error != TextMessage::None) return error;
    // Id is a pointer to the member of AccountDesc that holds this network's link. It may be null,
    // and then there is nothing to copy.
    if (who.Network->Id) at.Village.AccountDesc.*who.Network->Id = who.Id;
    at.Village.SocialNetworkConnected();
    return error;
}
void LinkFacebook(const Visit& at, const CmdLinkFacebookDesc&) {
    at.Answer<CmdLinkFacebookAnswerDesc>([&](auto& answer) {
        // Must come first: it writes the link that the next line reads.
        answer.Error = LinkNetwork(at);
        answer.FacebookID = at.Village.AccountDesc.FacebookID; // the account's current link, even after an error
    });
}
void LinkGameCenter(const Visit& at, const CmdLinkGameCenterDesc&) {
    at.Answer<CmdLinkGameCenterAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(at);
        answer.GameCenterID = at.Village.AccountDesc.GameCenterID;
    });
}
void LinkApple(const Visit& at, const CmdLinkAppleDesc& wish) {
    at.Answer<CmdLinkAppleAnswerDesc>([&](auto& answer) {
        answer.Error = LinkNetwork(at);
        // Unlike the two handlers above, this one returns nothing but the error if linking fails.
        if (answer.Error == TextMessage::None) answer.AppleCredentials = wish.AppleCredentials;
    });
}

void DeleteAccount(const Visit& at, const CmdDeleteAccountDesc&) {
    using enum DeleteAccountDisallowReason;
    const auto group = at.Realm.Groups->FindOf(at.Account);
    // A group with just the player in it doesn't keep him from leaving, so the count must be above
    // 1.
    const bool isInGroup = group && group->Desc.Players.Count() > 1;
    // The order matters: DeleteAccount is called only if no group stands in the way, and it does
    // the deletion as it is asked. If it returns false, the client is told that the player leads a
    // clan.
    const auto reason = isInGroup ? InBattleGroup : at.Realm.DeleteAccount(at.Account) ? None : ClanLeader;
    at.Answer<CmdDeleteAccountAnswerDesc>([&](auto& answer) { answer.DisallowReason = reason; });
    const auto client = base::As<BX::Network::ClientNetworkConnection>(at.Wish.ReceiveInfo().Connection.Lock());
    // The account is gone, and the client disconnects as soon as it has the answer.
    if (client && reason == None) client->StopListening();
}

// ---- Name and appearance

void ChangeName(const Visit& at, const CmdChangeNameDesc& wish) {
    const ResourceType currency = Rules().RenameAccountCostResourceType;
    // Read before the rename, so the answer names the cost that was used even if the next rename
    // has another one.
    const int32_t cost = at.Village.RenameCost();
    const TextMessage error = at.Village.ValidateChangeName(wish.NewName);
    // The name is checked before the money: a player who picks a bad name gets its error in the
    // answer, whether he could pay or not.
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
void ChangeAvatar(const Visit& at, const CmdChangeAvatarDesc& wish) {
    at.Require(HostVillage::IsAvatarAllowed(wish.Type, wish.AvatarUrl), "no such picture");
    at.Village.PlayerDesc.Avatar = wish.Type;
    at.Village.PlayerDesc.AvatarUrl = wish.AvatarUrl;
}
void ChangeInput(const Visit& at, const CmdChangeInputTypeDesc& wish) { at.Village.PlayerDesc.InputType = wish.Type; }
void ChangeCamera(const Visit& at, const CmdChangeCameraInputTypeDesc& wish) {
    at.Village.PlayerDesc.CameraInputType = wish.Type;
}
void SetInput(const Visit& at, const CmdSetValidInputTypesDesc& wish) {
    at.Village.PlayerDesc.CameraInputType = wish.CameraInputType;
    at.Village.PlayerDesc.InputType = wish.InputType;
    // The two handlers above change the same settings without setting this mark.
    at.Village.PlayerDesc.IsInputTypesValid = true;
}
void SeeStatus(const Visit& at, const CmdConfirmChangeVIPStatusDesc&) { at.Owner.UpdatePrevVIPPoints(); }

// ---- Other players

std::optional<VillageSessionDesc> VillageOf(const Visit& at, int32_t account) {
    const auto known = at.Realm.Accounts->Find(account);
    // An ID without an account, such as a bot's, and a cleared account are treated alike: callers
    // get nothing. The player's own village is returned whatever this check would say.
    if (account != at.Account && (!known || known->Info.IsCleared)) return {};
    // His own village is packed from memory and includes what this visit has changed. Others come
    // as they were last saved, without time passing in them.
    VillageSessionDesc village = account == at.Account ? at.Village.Packed() : at.Realm.Villages->Load(account);
    SetAsideLostThings(village);
    return village;
}

void ShowPlayer(const Visit& at, const CmdGetPlayerInfoDesc& wish) {
    const auto village = VillageOf(at, wish.AccountID);
    at.Answer<CmdGetPlayerInfoAnswerDesc>([&](auto& answer) {
        // Stays the whole answer, apart from default values, if neither a village nor a card is
        // found.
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

void ShowHeroes(CmdGetPlayerStatisticInfoAnswerDesc& answer, const VillageSessionDesc& village) {
    answer.Characters = village.Characters;
    answer.CharacterLevelUps = village.CharacterLevelUps;
    answer.PlayerEquipmentItems = village.PlayerEquipmentItems;
    answer.PlayerCharactersEquipment = village.PlayerCharactersEquipment;
    answer.PlayerCharactersDefaultEquipment = village.PlayerCharactersDefaultEquipment;
    answer.PlayerCharactersEquipmentItems = village.PlayerCharactersEquipmentItems;
}

// Relies on the order of the enum: all likes must lie between LikeStrongPlayer and Like, both
// included, and anything else outside.
bool IsLike(const RateInfo& rating) {
    return rating.Type >= RateAccountType::LikeStrongPlayer && rating.Type <= RateAccountType::Like;
}
void ShowStatistics(const Visit& at, const CmdGetPlayerStatisticInfoDesc& wish) {
    const auto village = VillageOf(at, wish.AccountID);
    // Falls back on a card of default values, so the code below needs no check for a missing one.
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
            answer.StatisticDesc = BattlesOf(card);
            answer.VillageStatisticDesc = DeedsAtHomeOf(card);
            answer.VillageStatisticDesc.TotalBestGeneralRank = at.Realm.Ratings->RankOf(wish.AccountID);
            // Without heroes there is nothing to show, and the division below would have a divisor
            // of zero.
            if (card.CharactersCount <= 0) return;
            const auto look = [&](HostVillage& his) {
                GiveHeroesOf(card, his);
                return his.Packed();
            };
            // In saves the village after look has run, so the heroes that GiveHeroesOf gives it
            // are stored under the card's account.
            ShowHeroes(answer, at.Realm.Villages->In(card.AccountId, look));
            // Spreads the total evenly: with a Metascore of 900 and 3 heroes, each shows 300.
            for (auto& hero : answer.Characters) hero.Metascore = card.Metascore / card.CharactersCount;
            return;
        }
        info.AdditionalCharacterSlotsCount = village->VillageDesc.AdditionalCharacterSlotsCount;
        info.BattlePassDesc = village->VillageDesc.BattlePassDesc;
        // Replaces the whole description, including the trophies set above, so the next line has
        // to follow it.
        info.LeagueDesc = village->VillageDesc.LeagueDesc;
        info.LeagueDesc.Trophies = card.Trophies; // as in the rankings, even if the player hasn't logged in this season
        answer.StatisticDesc = village->Statistic;
        answer.VillageStatisticDesc = village->VillageStatistic;
        answer.VillageStatisticDesc.TotalBestGeneralRank = at.Realm.Ratings->RankOf(wish.AccountID);
        ShowHeroes(answer, *village);
    });
}

void ShowPosition(const Visit& at, const CmdUpdatePlayerStatisticDesc& wish) {
    const int32_t place = at.Realm.Ratings->RankOf(wish.PlayerID);
    at.Answer<CmdUpdatePlayerStatisticAnswerDesc>([&](auto& answer) {
        answer.GlobalPlayerLeaderboardPosition = {wish.PlayerID, place, place};
    });
}

void ShowBest(const Visit& at, const CmdGetLeaderboardDesc& wish) {
    at.Answer<CmdGetLeaderboardAnswerDesc>([&](auto& answer) {
        answer.Leaderboard = at.Realm.Ratings->BestPlayers(at.Account, wish.IsGlobal, wish.IsTrophies);
        for (auto& place : answer.Leaderboard) place.BaseInfo = CardFor(at, std::move(place.BaseInfo));
    });
}
void ShowLeaders(const Visit& at, bool isGlobal) {
    at.Answer<CmdGetPreviousSeasonLeadersAnswerDesc>(
        [&](auto& answer) { answer.PreviousSeasonLeaders = at.Realm.Ratings->PreviousLeaders(at.Account, isGlobal); });
}
void ShowPreviousLeaders(const Visit& at, const CmdGetPreviousSeasonLeadersDesc&) { ShowLeaders(at, true); }
void ShowLocalLeaders(const Visit& at, const CmdGetLocalPreviousSeasonLeadersDesc&) { ShowLeaders(at, false); }

// ---- Players rate each other, once after each battle that they have fought together

bool WasThere(const ZR::MetagameService::BattleResult& battle, int32_t account) {
    return battle.Team1Accounts.Contains(account) || battle.Team2Accounts.Contains(account);
}

/// Returns false if the player has already rated this battle, or the other player doesn't exist.
bool AddRating(const Visit& at, const RateInfo& rating) {
    if (!at.Realm.Players->Find(rating.ReceiverAccountID)) return false;
    return at.Realm.Villages->In(rating.ReceiverAccountID, [&](HostVillage& village) {
        // A battle and its sender identify a rating. They are looked up among the receiver's
        // ratings, so a player can rate several others for the same battle, but each just once.
        const bool isKnown = village.Notes.Ratings.Exists([&](const auto& known) {
            return known.BattleID == rating.BattleID && known.SenderAccountID == rating.SenderAccountID;
        });
        if (isKnown) return false;
        village.Notes.Ratings.Add(rating);
        village.Tell<CmdRateInfoDesc>([&](auto& message) { message.Info.Add(rating); });
        return true;
    });
}

void Rate(const Visit& at, const CmdRateAccountsDesc& wish) {
    int32_t likes = 0;
    for (const ZR_Core::RateAccountDesc& rating : wish.Descs) {
        // The battle is looked up in the rater's own list, so one that isn't there can't be rated.
        const auto* battle =
            at.Village.ReplayDescs.Find([&](auto& known) { return known.BattleId == rating.BattleID; });
        // Drops ratings of unknown battles, of himself and of players who weren't there, as well
        // as types without a name, which a client could send as a bare number. The others in the
        // message still count.
        if (!battle || rating.ReceiverAccountID == at.Account || !WasThere(*battle, rating.ReceiverAccountID) ||
            base::EnumName(rating.Type).empty())
            continue;
        const RateInfo info{.BattleID = rating.BattleID,
                            .SenderAccountID = at.Account,
                            .ReceiverAccountID = rating.ReceiverAccountID,
                            .Type = rating.Type,
                            .SenderName = at.Village.PlayerName()};
        // A like counts as given only once AddRating has stored it, so repeating the message adds
        // none.
        if (AddRating(at, info) && IsLike(info)) ++likes;
    }
    if (likes > 0) at.Owner.VillageStatisticsController->GivenLikes(likes);
}
void ShowRatings(const Visit& at, const CmdGetRateInfoDesc&) {
    at.Answer<CmdRateInfoDesc>([&](auto& answer) {
        answer.Info = at.Village.Notes.Ratings; // the profile counts all of them
    });
}
void SeeRatings(const Visit& at, const CmdSetRateInfoViewedDesc& wish) {
    // Goes through the stored ratings, not those in the message, so unknown ones have no effect. A
    // rating once viewed stays so.
    for (RateInfo& mine : at.Village.Notes.Ratings)
        mine.IsViewed = mine.IsViewed || wish.Info.Exists([&](const RateInfo& seen) {
            return seen.BattleID == mine.BattleID && seen.SenderAccountID == mine.SenderAccountID;
        });
}

// ---- Replays

void ShowReplay(const Visit& at, const CmdGetReplayRequestDesc& wish) {
    std::optional<Replay> replay = at.Realm.Replays.Find(wish.BattleID);
    if (replay) {
        ++replay->Views;
        // Comes before the answer, which moves the data out of this copy; the other way round, a
        // replay without data would be stored.
        at.Realm.Replays.Put(wish.BattleID, *replay);
    }
    at.Answer<CmdGetReplayAnswerDesc>([&](auto& answer) {
        answer.ResponseCode = replay ? CmdGetReplayResponseCode::Success : CmdGetReplayResponseCode::ReplayDeleted;
        if (replay) answer.ReplayData = std::move(replay->Data);
    });
}
void ShowReplays(const Visit& at, const CmdGetPlayerReplayInfosRequestDesc& wish) {
    const auto village = VillageOf(at, wish.PlayerID);
    at.Answer<CmdGetPlayerReplayInfosAnswerDesc>([&](auto& answer) {
        if (village) answer.ReplayInfos = village->ReplayDescs;
    });
}
void ShowViews(const Visit& at, const CmdGetReplayViewsRequestDesc& wish) {
    at.Require(wish.BattleIDs.Count() <= 1000, "too many");
    at.Answer<CmdGetReplayViewsAnswerDesc>([&](auto& answer) {
        // Battles without a stored replay are left out, so the answer can be shorter than the
        // question and pairs each number with its battle.
        for (const int32_t battle : wish.BattleIDs)
            if (const auto replay = at.Realm.Replays.Find(battle)) answer.Views.Add({battle, replay->Views});
    });
}

// ---- Friends from social networks

void InviteOutside(const Visit& at, const CmdInvitedSocialFriendsDesc& wish) {
    BXList<base::Decimal>& known = at.Village.Notes.InvitedOutside;
    const int32_t most = Rules().MaxCountInvitedSocialFriends;
    // Facebook's friends come first when room is short: with a limit of 10 and 9 known, three new
    // ones add just the first. Known ones are skipped, so sending a list twice doesn't count them
    // twice.
    for (const auto* friends : {&wish.InvitesFacebook, &wish.InvitesVK})
        for (const base::Decimal& id : *friends)
            if (known.Count() < most && !known.Contains(id)) known.Add(id);
    at.Village.InvitedSocialFriendsController->SetInvitesCount(known.Count());
    at.Answer<CmdInvitedSocialFriendsAnswerDesc>([&](auto& answer) { answer.InvitesCount = known.Count(); });
}
/// The count can only grow by one at a time.
void CountInvited(const Visit& at, const CmdUpdateVKInviteFriendsCountDesc& wish) {
    // With 4 friends counted so far, 0 to 5 pass and 6 doesn't.
    at.Require(wish.Count >= 0 && wish.Count <= at.Owner.VKInvitedFriendsCount + 1, "too many at once");
    at.Village.UpdateVKInviteFriendsCount(wish.UpdateTime, wish.Count);
}

// ---- Messages without much effect

void SaveVillage(const Visit&, const CmdSaveVillageDesc&) {} // it is saved anyway
// Accepted without effect; its row below still gives this message a handler.
void TakeProfile(const Visit&, const CmdGetProfileAnswerDesc&) {}
void TakeReport(const Visit&, const CmdProblemReportDesc&) {} // it is stored with the other reports
void TakeLogEvent(const Visit& at, const CmdLogEventDesc& event) {
    // Training battles are counted by the client's log event of their end. Other events are only
    // answered.
    if (event.LogEventData.EventName == TrainingBattles::EventOfEnd)
        TrainingBattles::Count(*at.Village.TutorialController);
    at.Answer();
}

// A handler has to be listed here to be found through ProfileRows; defining it above isn't enough.
constexpr VillageRow AllProfileRows[] = {
    Row<ChangePassword>, Row<LinkMail>,      Row<ForgotPassword>,      Row<LinkFacebook>,     Row<LinkGameCenter>,
    Row<LinkApple>,      Row<DeleteAccount>, Row<ChangeName>,          Row<ChangeAvatar>,     Row<ChangeInput>,
    Row<ChangeCamera>,   Row<SetInput>,      Row<SeeStatus>,           Row<ShowPlayer>,       Row<ShowStatistics>,
    Row<ShowPosition>,   Row<ShowBest>,      Row<ShowPreviousLeaders>, Row<ShowLocalLeaders>, Row<Rate>,
    Row<ShowRatings>,    Row<SeeRatings>,    Row<ShowReplay>,          Row<ShowReplays>,      Row<ShowViews>,
    Row<InviteOutside>,  Row<CountInvited>,  Row<SaveVillage>,         Row<TakeProfile>,      Row<TakeReport>,
    Row<TakeLogEvent>,
};

}

std::span<const VillageRow> ProfileRows() { return AllProfileRows; }

}
