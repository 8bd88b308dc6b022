#pragma once

#include "client/CompleteProcessPopupType.h"
#include "client/village/Forward.h"
#include "core/collections/BXList.h"
#include "game/data/kinds/CardTypes.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/metagame/BattleResults.h"
#include "game/data/records/BattleRecords.h"
#include "game/data/records/ChallengeRecords.h"
#include "game/data/records/CharacterRecords.h"
#include "ui/boards/MessageBoardArgs.h"

#include <functional>

namespace ZR_Core {
struct ChangeResourceCountRewardDesc;
}

/// The content of a pop-up in the village, for example "Your smithy has reached level 5". There is a function below for
/// each kind.
class CompleteProcessArgs : public base::Object {
public:
    using Popup = base::Ref<CompleteProcessArgs>;
    using Builder = std::function<void(CompleteProcessArgs& popup, const VillageSessionClient& session)>;
    CompleteProcessArgs(CompleteProcessPopupType type, Builder build) : Type(type), m_build(std::move(build)) {}

    /// Called when the village has been loaded. Sets Args and ChallengeID, and may change Type. Throws an exception if
    /// the village doesn't have the data.
    void CreateArgs(const VillageSessionClient& session) { m_build(*this, session); }
    CompleteProcessPopupType Type;
    /// The arguments of the text. If several events of one type share a pop-up, each has an entry, the newest first.
    BXList<MessageBoardArgs> Args;
    std::optional<int32_t> ChallengeID;              ///< the challenge whose rewards or leaders the pop-up opens
    std::optional<VillageBuildingType> BuildingType; ///< the building that the pop-up opens

    // ---- Heroes, buildings and items

    /// A pop-up of any type whose text has no arguments.
    static Popup Notification(CompleteProcessPopupType type);
    static Popup CharacterLevelInc(const ZR_Core::CharacterDesc& character);
    static Popup CharacterBought(const ZR_Core::CharacterDesc& character);
    static Popup CharacterRemove(const ZR_Core::CharacterDesc& character);
    /// Also for the ship, whose pop-up has a type of its own.
    static Popup BuildingUpgrade(const VillageBuilding& building);
    static Popup BuildingOpened(VillageBuildingType building);
    static Popup ItemCreate(const ZR_Core::EquipmentItemDesc& item);
    /// Warns the player that the hero now wears the same glyph twice.
    static Popup ItemEquip(CharacterEffectType glyph);

    // ---- What the player receives

    static Popup TakenBattleRewards(const ZR_Core::PlayerBattleRewardDesc& reward);
    static Popup VIPPointsAdded(int32_t points);
    static Popup BlessingStarted(int32_t hours);
    static Popup BonusTaken(ReasonType reason, const ZR_Core::ChangeResourceCountRewardDesc& reward);
    static Popup LessonPaid(int32_t silver);

    // ---- Other players

    static Popup PlayerRespect(const ZR::MetagameService::RateInfo& rate, bool isLike);
    static Popup FriendInvite(int32_t friendID, const std::string& friendName);
    static Popup BattleGroupInvite(int32_t inviterID, int32_t battleGroupID, const std::string& inviterName);
    /// The type says what has happened: an invitation was sent, or a friend was added or removed.
    static Popup FriendLocalCommandSend(const std::string& friendName, CompleteProcessPopupType type);
    static Popup FriendReadyToBattle(int32_t friendID, const std::string& friendName, bool isReady);
    static Popup InviteToClan(int32_t clanID, const std::string& clanName, int32_t inviterID,
                              const std::string& inviterName);

    // ---- Challenges

    static Popup ChallengeAttemptChanged(int32_t challengeID, int32_t result);
    static Popup ChallengeGuaranteePointsChanged(int32_t challengeID, int32_t points);
    static Popup ChallengeClosed(int32_t challengeID);
    /// For a challenge that has been removed.
    static Popup ChallengeRewardReceived(int32_t balanceID, const ZR_Core::PersonalChallengeResultDesc& ownResult);
    static Popup ChallengeNotification(CompleteProcessPopupType type, int32_t challengeID,
                                       const std::string& playerName);

    // ---- The game

    static Popup EmailLink() { return Plain(CompleteProcessPopupType::EmailLinkProposal, {}); }
    static Popup AdError() { return Plain(CompleteProcessPopupType::AdError, {}); }
    static Popup MaintenanceWarning(base::DateTime startTime);

private:
    /// A pop-up whose arguments are known from the start.
    static Popup Plain(CompleteProcessPopupType type, MessageBoardArgs args);

    const Builder m_build;
};
