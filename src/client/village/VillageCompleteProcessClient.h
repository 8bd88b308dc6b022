#pragma once

#include "client/village/CompleteProcessArgs.h"
#include "core/events/Event.h"
#include "game/data/metagame/GroupsAndMail.h"
#include "game/data/records/BonusRecords.h"
#include "game/data/records/ChallengeRecords.h"

namespace ZR_MultiplayerCore {
struct CmdReadyForBattleInBattleGroupSpecificAccountDesc;
}

/// The queue of pop-ups about things that have been completed in the village or have reached the player. It listens to
/// the events of the whole village. The code that shows pop-ups takes the oldest one with Deregister when there is
/// room.
class VillageCompleteProcessClient : public base::Object {
public:
    using Popup = CompleteProcessArgs::Popup;
    using Callback = Handler<const Popup&>;

    void Init(VillageSessionClient& session, VillageController& village);
    void DeInit();

    // ---- For the code that shows pop-ups

    /// A pop-up has joined the queue, or has left it through Deregister.
    ActionNative<const Popup&> EventContinueProcessRegistered, EventContinueProcessDeregistered;

    // These events hide pop-ups that are already shown.
    ActionNative<> EventForceQuitPopups; ///< all
    /// Hides the pop-ups that say whether a certain friend is ready for battle. Passes the pop-up that replaces them,
    /// and the index of its argument that identifies the friend.
    ActionNative<const Popup&, int32_t> EventForceQuitPrevPopup;
    /// Hides the pop-ups of a type in which one argument has a certain value. Passes the value, the index of the
    /// argument, and the type.
    ActionNative<int32_t, int32_t, CompleteProcessPopupType> EventForceQuitPopup;

    /// Calls `add` for all pop-ups, the oldest first, and for each new one, and `remove` for each one that is removed.
    void StartCompleteProcessCollection(const Callback& add, const Callback& remove);
    void StopCompleteProcessCollection(const Callback& add, const Callback& remove);

    // ---- For the code that creates pop-ups

    /// The tutorial sets this to false. Pop-ups that are created while it is false are never shown, except for
    /// invitations to a battle group.
    bool IsNeedCreatePopup = true;
    /// Adds the pop-up to the queue once the village has been loaded. If its text can't be created, only logs the
    /// error.
    void Register(const Popup& popup);
    void Deregister(const Popup& popup);
    /// Removes the first pop-up of the type in which the argument with that index has the value, and hides those that
    /// are already shown.
    void RemoveMessageByValue(int32_t value, int32_t argumentNumber, CompleteProcessPopupType type);
    void ForceQuitPopups() { EventForceQuitPopups.SafeInvoke(); }

    /// Reminds the player of the heroes whose dice they can throw, once of each. Does nothing during lessons, and is
    /// called again after them.
    void RemindOfDice();
    /// Shows the invitations to clans that have arrived since the last login: while the player was away or in a battle.
    void ShowMissedClanInvites();
    void ShowLobbyServerBecameAvailable();
    void FailedConnectToLobbyServer(std::optional<int64_t> statusCode);
    /// If the news that the player has just read announces maintenance, a pop-up now warns of it.
    void HandleCommunicationsPanelHide();
    /// Shown occasionally to players who could only get their village back with this device.
    void TryShowEmailLinkPopup();
    void ShowAdError() { Register(CompleteProcessArgs::AdError()); }
    void ShowBonusTaken(const ZR_Core::BonusTransmitterDesc& bonus);
    /// Nothing calls this at the moment, because the BattleResultsPanel shows the rewards.
    void OnBattleResult(const ZR_Core::PlayerBattleRewardDesc& reward) {
        Register(CompleteProcessArgs::TakenBattleRewards(reward));
    }

private:
    void SubscribeToVillage(VillageController& village);
    void SubscribeToOtherPlayers();
    void SubscribeToChallenges();
    void SubscribeToServers();

    void OnControllersInited();
    void OnBuildingRegistered(VillageBuilding& building);
    void ShowOpenedBuildings(int32_t task);
    void OnItemEquipped(ZR_Core::CharacterDesc& character, ZR_Core::EquipmentItemDesc& item, bool);
    void OnRateRegistered(const ZR::MetagameService::RateInfo& rate);
    void
    OnReadyForBattle(const base::Ref<ZR_MultiplayerCore::CmdReadyForBattleInBattleGroupSpecificAccountDesc>& message);
    void OnChallengeStatus(int32_t challengeID, ZR_Core::ChallengeStatus status);
    void OnBattleFound();

    void Merge(CompleteProcessArgs& popup);
    void ReplaceReadyState(const Popup& popup);

    base::Ptr<VillageSessionClient> m_session; // null before Init
    BXList<Popup> m_queue;                     // the oldest first
    BXList<Popup> m_pendingPopups;             // waiting until the village has been loaded
    BXList<int32_t> m_heroesWithDice;          // the heroes of which the player was reminded
    Subscriptions m_subscriptions;
};
