#pragma once

#include "client/village/CompleteProcessArgs.h"
#include "core/events/Event.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/ChallengeRecords.h"

namespace ZR_MultiplayerCore {
struct CmdReadyForBattleInBattleGroupSpecificAccountDesc;
}

/// What has been completed in the village, or has come to the player, and waits to be told in a pop-up. It follows the
/// whole village. Whoever shows pop-ups takes the oldest one with Deregister when he has room for it.
class VillageCompleteProcessClient : public base::Object {
public:
    using Popup = CompleteProcessArgs::Popup;
    using Callback = Handler<const Popup&>;

    void Init(VillageSessionClient& session, VillageController& village);
    void DeInit();

    // ---- For who shows them

    ActionNative<const Popup&> EventContinueProcessRegistered, EventContinueProcessDeregistered;
    // Which pop-ups fade out that are shown already: all; those of a friend whose state has changed, with the new
    // state and the number of the argument that names him; those of a type whose argument of that number is the value.
    ActionNative<> EventForceQuitPopups;
    ActionNative<const Popup&, int32_t> EventForceQuitPrevPopup;
    ActionNative<int32_t, int32_t, CompleteProcessPopupType> EventForceQuitPopup;
    /// Calls `add` for all, the oldest first, and then for each that comes; `remove` for each that goes.
    void StartCompleteProcessCollection(const Callback& add, const Callback& remove);
    void StopCompleteProcessCollection(const Callback& add, const Callback& remove);

    // ---- For who has something to tell

    /// The tutorial switches it off. What comes then is never told, but for a friend's call.
    bool IsNeedCreatePopup = true;
    /// Waits until the village is there. One that can't be told is logged.
    void Register(const Popup& popup);
    void Deregister(const Popup& popup);
    /// Takes back the first one of the type whose argument of that number is the value, and hides those that are shown.
    void RemoveMessageByValue(int32_t value, int32_t argumentNumber, CompleteProcessPopupType type);
    void ForceQuitPopups() { EventForceQuitPopups.SafeInvoke(); }

    void ShowLobbyServerBecameAvailable();
    void FailedConnectToLobbyServer(std::optional<int64_t> statusCode);
    /// The player may have read of a maintenance, which now gets a pop-up.
    void HandleCommunicationsPanelHide();
    /// Now and then, to who could get his village back by nothing but this device.
    void TryShowEmailLinkPopup();
    void ShowAdError() { Register(CompleteProcessArgs::AdError()); }
    void ShowBonusTaken(const ZR_Core::BonusTransmitterDesc& bonus);
    void OnBattleResult(const ZR_Core::PlayerBattleRewardDesc& reward) {
        Register(CompleteProcessArgs::TakenBattleRewards(reward));
    }

private:
    void FollowVillage(VillageController& village);
    void FollowOthers();
    void FollowChallenges();
    void FollowServers();

    void OnControllersInited();
    void OnBuilding(VillageBuilding& building);
    void TellWhatOpens(int32_t task);
    void TellLevels(const BXDictionary<int32_t, base::Ref<ZR_Core::CharacterDesc>>& characters);
    void OnItemEquipped(ZR_Core::CharacterDesc& character, ZR_Core::EquipmentItemDesc& item, bool);
    void OnRate(const ZR::MetagameService::RateInfo& rate);
    void OnReadyForBattle(const base::Ref<ZR_MultiplayerCore::CmdReadyForBattleInBattleGroupSpecificAccountDesc>& who);
    void OnChallengeStatus(int32_t challengeID, ZR_Core::ChallengeStatus status);
    void OnBattleFound();

    void Merge(CompleteProcessArgs& popup);
    void ReplaceReadyState(const Popup& popup);

    base::Ptr<VillageSessionClient> m_session; // none before Init
    BXList<Popup> m_queue;                     // the oldest first
    BXList<Popup> m_waiting;                   // for the village
    Subscriptions m_subscriptions;
};
