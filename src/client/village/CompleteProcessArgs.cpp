#include "client/village/CompleteProcessArgs.h"

#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "base/Text.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "game/balance/BalanceManager.h"
#include "game/data/records/RewardContents.h"
#include "village/buildings/VillageBuilding.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/GameTime.h"

using enum CompleteProcessPopupType;
using base::Make;
using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;
using Popup = CompleteProcessArgs::Popup;

Popup CompleteProcessArgs::Plain(CompleteProcessPopupType type, MessageBoardArgs args) {
    return Make<CompleteProcessArgs>(
        type, [args](CompleteProcessArgs& popup, const VillageSessionClient&) { popup.Args = {args}; });
}

// ---- Heroes, buildings and items

Popup CompleteProcessArgs::Notification(CompleteProcessPopupType type) { return Plain(type, {}); }
Popup CompleteProcessArgs::CharacterLevelInc(const ZR_Core::CharacterDesc& character) {
    return Plain(CompleteProcessPopupType::CharacterLevelInc,
                 {TextProvider::GetCharacterName(character), base::ToText(character.Level())});
}
Popup CompleteProcessArgs::CharacterBought(const ZR_Core::CharacterDesc& character) {
    return Plain(CompleteProcessPopupType::CharacterBought, {TextProvider::GetCharacterName(character)});
}
Popup CompleteProcessArgs::CharacterRemove(const ZR_Core::CharacterDesc& character) {
    return Plain(CompleteProcessPopupType::CharacterRemove, {TextProvider::GetCharacterName(character)});
}
Popup CompleteProcessArgs::BuildingUpgrade(const VillageBuilding& building) {
    const std::string level = base::ToText(building.Level());
    const VillageBuildingType type = building.BuildingType();
    const Popup popup = type == VillageBuildingType::Drakkar
                            ? Plain(DrakarUpgrade, {level})
                            : Plain(CompleteProcessPopupType::BuildingUpgrade, {TextProvider::Get(type), level});
    popup->BuildingType = type;
    return popup;
}
Popup CompleteProcessArgs::BuildingOpened(VillageBuildingType building) {
    const Popup popup = Plain(CompleteProcessPopupType::BuildingOpened, {TextProvider::Get(building)});
    popup->BuildingType = building;
    return popup;
}
Popup CompleteProcessArgs::ItemCreate(const ZR_Core::EquipmentItemDesc& item) {
    return Plain(CompleteProcessPopupType::ItemCreate, {TextProvider::GetEquipmentItem(item)});
}
Popup CompleteProcessArgs::ItemEquip(CharacterEffectType glyph) {
    return Plain(CompleteProcessPopupType::ItemEquip, {TextProvider::Get(ProductType::Glyph, glyph)});
}

// ---- What the player receives

/// The text's arguments are a heading, a line for each kind of reward, and empty strings for the rest.
Popup CompleteProcessArgs::TakenBattleRewards(const ZR_Core::PlayerBattleRewardDesc& reward) {
    constexpr size_t countOfArgs = 8;
    const ZR_Core::BattleRewardDesc& battleReward = reward.BattleReward;
    const auto total = [](const auto& stacks) {
        int32_t count = 0;
        for (const auto& stack : stacks) count += stack.Count;
        return count;
    };
    const struct {
        const char* Key;
        int32_t Value;
        bool IsShown;
    } lines[] = {
        {"PopupArg_reward_silver", battleReward.Silver + battleReward.PremiumBonusSilver, battleReward.Silver != 0},
        {"PopupArg_reward_gold", battleReward.Gold, battleReward.Gold != 0},
        {"PopupArg_reward_materials", total(battleReward.Materials), total(battleReward.Materials) != 0},
        {"PopupArg_reward_runes", total(battleReward.Runes), total(battleReward.Runes) != 0},
        {"PopupArg_reward_valor", battleReward.BattlePoints, battleReward.BattlePoints != 0}, // fame
        {"PopupArg_reward_trophies", battleReward.Trophies, battleReward.Trophies != 0},
    };
    MessageBoardArgs args{StringExt::Translate(reward.BattleEndReason == BattleEndReason::Parity
                                                   ? "PopupArg_battle_draw"
                                               : reward.IsWon ? "PopupArg_battle_win"
                                                              : "PopupArg_battle_lose")};
    for (const auto& line : lines)
        if (line.IsShown) args.Add("\n- " + StringExt::SetMessageArgs(StringExt::Translate(line.Key), line.Value));
    while (args.Count() < countOfArgs) args.Add("");
    return Plain(CompleteProcessPopupType::TakenBattleRewards, args);
}
Popup CompleteProcessArgs::VIPPointsAdded(int32_t points) {
    return Plain(CompleteProcessPopupType::VIPPointsAdded, {points});
}
Popup CompleteProcessArgs::BlessingStarted(int32_t hours) {
    return Plain(CompleteProcessPopupType::BlessingStarted, {StringUtils::Duration(std::chrono::hours(hours))});
}
Popup CompleteProcessArgs::BonusTaken(ReasonType reason, const ZR_Core::ChangeResourceCountRewardDesc& reward) {
    const std::string key = base::Format("lbl_reward_reason_{0}_{1}", reason, reward.ResourceType);
    return Plain(CompleteProcessPopupType::BonusTaken,
                 {StringExt::SetMessageArgs(StringExt::Translate(key), reward.ResourceCount)});
}
Popup CompleteProcessArgs::LessonPaid(int32_t silver) {
    return Plain(CompleteProcessPopupType::BonusTaken,
                 {StringExt::SetMessageArgs(StringExt::Translate("lbl_lesson_paid"), silver)});
}

// ---- Other players

Popup CompleteProcessArgs::PlayerRespect(const ZR::MetagameService::RateInfo& rate, bool isLike) {
    return Plain(isLike ? PlayerRespectInc : PlayerRespectDec, {rate});
}
Popup CompleteProcessArgs::FriendInvite(int32_t friendID, const std::string& friendName) {
    return Plain(CompleteProcessPopupType::FriendInvite, {friendName, friendID});
}
Popup CompleteProcessArgs::BattleGroupInvite(int32_t inviterID, int32_t battleGroupID, const std::string& inviterName) {
    return Plain(CompleteProcessPopupType::BattleGroupInvite, {inviterName, inviterID, battleGroupID});
}
Popup CompleteProcessArgs::FriendLocalCommandSend(const std::string& friendName, CompleteProcessPopupType type) {
    return Plain(type, {friendName});
}
Popup CompleteProcessArgs::FriendReadyToBattle(int32_t friendID, const std::string& friendName, bool isReady) {
    return Plain(isReady ? CompleteProcessPopupType::FriendReadyToBattle : FriendNotReadyToBattle,
                 {friendName, friendID});
}
Popup CompleteProcessArgs::InviteToClan(int32_t clanID, const std::string& clanName, int32_t inviterID,
                                        const std::string& inviterName) {
    return Plain(CompleteProcessPopupType::InviteToClan, {clanID, clanName, inviterID, inviterName});
}

// ---- Challenges. Their texts are created after the village has been loaded.

static std::string GetChallengeName(const VillageSessionClient& session, int32_t challengeID) {
    return TextProvider::GetChallengeName(session.ChallengeController->GetChallengeDesc(challengeID).BalanceDesc());
}

/// The worst place that gets the same reward as the player, or 0 if the player gets none.
static int32_t FindRank(const ZR_Core::ChallengeBalanceDesc& challenge,
                        const ZR_Core::PersonalChallengeResultDesc& ownResult) {
    int32_t rank = 0;
    for (const auto& [number, rewards] : challenge.ChampionReward)
        if (rewards == ownResult.ChampionReward) rank = number;
    return rank;
}

Popup CompleteProcessArgs::ChallengeAttemptChanged(int32_t challengeID, int32_t result) {
    return Make<CompleteProcessArgs>(
        CompleteProcessPopupType::ChallengeAttemptChanged,
        [=](CompleteProcessArgs& popup, const VillageSessionClient& session) {
            const auto& ownResult = session.ChallengeController->GetChallengeResultDesc(challengeID);
            popup.ChallengeID = challengeID;
            popup.Args = {{GetChallengeName(session, challengeID), result, ownResult.CurrentScore}};
        });
}
Popup CompleteProcessArgs::ChallengeGuaranteePointsChanged(int32_t challengeID, int32_t points) {
    return Make<CompleteProcessArgs>(CompleteProcessPopupType::ChallengeGuaranteePointsChanged,
                                     [=](CompleteProcessArgs& popup, const VillageSessionClient& session) {
                                         popup.ChallengeID = challengeID;
                                         popup.Args = {{GetChallengeName(session, challengeID), points}};
                                     });
}
Popup CompleteProcessArgs::ChallengeClosed(int32_t challengeID) {
    return Make<CompleteProcessArgs>(CompleteProcessPopupType::ChallengeClosed,
                                     [=](CompleteProcessArgs& popup, const VillageSessionClient& session) {
                                         const auto& challenges = *session.ChallengeController;
                                         const int32_t rank =
                                             FindRank(challenges.GetChallengeDesc(challengeID).BalanceDesc(),
                                                      challenges.GetChallengeResultDesc(challengeID));
                                         popup.ChallengeID = challengeID;
                                         popup.Type =
                                             rank != 0 ? ChallengeClosedWithPlace : ChallengeClosedWithoutPlace;
                                         popup.Args = {{GetChallengeName(session, challengeID)}};
                                         if (rank != 0) popup.Args[0].Add(rank);
                                     });
}

/// For example "Place 2: 20 gold". Empty if there is no reward.
static std::string DescribeReward(const VillageSessionClient& session, const std::string& reason,
                                  const BXList<int32_t>& rewards) {
    std::string names;
    for (const auto& reward : BalanceManager::Instance().GetRewardDescs(rewards))
        names += (names.empty() ? "" : ", ") +
                 TextProvider::GetLeagueRewardName(RewardFacade::ReplaceIfOwned(session, *reward));
    return names.empty() ? "" : reason + ": " + names;
}

Popup CompleteProcessArgs::ChallengeRewardReceived(int32_t balanceID,
                                                   const ZR_Core::PersonalChallengeResultDesc& ownResult) {
    return Make<CompleteProcessArgs>(
        CompleteProcessPopupType::ChallengeRewardReceived,
        [=](CompleteProcessArgs& popup, const VillageSessionClient& session) {
            const auto challenge = BalanceManager::Instance().GetChallengeBalanceDesc(balanceID);
            const std::string place = StringExt::SetMessageArgs(
                StringExt::Translate("lbl_challenge_main_reward_place_description"), FindRank(*challenge, ownResult));
            const std::string byPoints =
                DescribeReward(session, StringExt::Translate("lbl_challenge_sure_rewards"), ownResult.GuaranteedReward);
            const std::string byPlace = DescribeReward(session, place, ownResult.ChampionReward);
            popup.Args = {{TextProvider::GetChallengeName(*challenge),
                           byPoints + (byPoints.empty() || byPlace.empty() ? "" : "\n") + byPlace}};
        });
}
Popup CompleteProcessArgs::ChallengeNotification(CompleteProcessPopupType type, int32_t challengeID,
                                                 const std::string& playerName) {
    return Make<CompleteProcessArgs>(type, [=](CompleteProcessArgs& popup, const VillageSessionClient& session) {
        popup.ChallengeID = challengeID;
        popup.Args = {{GetChallengeName(session, challengeID), playerName}};
    });
}

// ---- The game

Popup CompleteProcessArgs::MaintenanceWarning(base::DateTime startTime) {
    return Plain(CompleteProcessPopupType::MaintenanceWarning, {StringUtils::Duration(startTime - GameTime())});
}
