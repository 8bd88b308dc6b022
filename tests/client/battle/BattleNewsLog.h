/*
 * Turns the events of a running battle into lines of text, so that what different machines
 * received can be compared. StartRecording subscribes to the battle's controllers, and the
 * handlers append to Items in the order in which events arrive. Map marks and messages are
 * filtered by what the given account may see, while the other events are recorded for both teams.
 * The handlers keep a pointer to this object and are not removed here, so it must stay at its
 * address for as long as the battle can raise events.
 */
#pragma once

#include "base/Format.h"
#include "game/battle/IMainManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/CharacterManager.h"

/// Records what the feed, the announcer, the map and the menu of a battle receive, on its host or on a player's
/// machine.
class BattleNewsLog {
public:
    std::vector<std::string> Items;
    float LastTorchesTime = 0; ///< when the last news of torches arrived

    /// Starts recording the battle as the player of this account sees it.
    void StartRecording(int32_t account) {
        Battle().CharacterManager->EventCharacterDead += [this](Character& victim, const PunchInfo& punch) {
            // A character can die without an enemy, so the pointer is checked and NoUID stands in
            // for the killer.
            Add("{0} falls to {1}", victim.UID(), punch.m_enemy ? punch.m_enemy->UID() : NoUID);
        };
        FireAlertController& alerts = *Battle().FireAlertController;
        // Players who join the battle also receive the news of torches that are already carried.
        for (const TeamType team : {TeamType::Team1, TeamType::Team2})
            if (alerts.GetZone(team) != 0) AddTorches(team, alerts.GetZone(team), alerts.GetCharactersCount(team));
        // Added after the catch-up above, which calls the same function, so torches already
        // carried and later changes give lines of the same form. Zone 0 is skipped only in the
        // catch-up.
        alerts.EventChangeAlertZone += Method<&BattleNewsLog::AddTorches>(this);
        Battle().MapActionController->EventMapActionRegister += [=, this](MapAction& signal) {
            // The account's own marks are recorded too, since a player counts as their own
            // teammate.
            if (AreTeammates(account, signal.AccountID)) Add("{0} marks {1}", signal.AccountID, signal.MapActionType);
        };
        auto& messages = *Battle().BattleSmileyController;
        const auto onMessage = [=, this](const ZR_Core::BattleMessageDesc& message) {
            if (IsReceivedBy(account, message)) Add("{0} says something", message.SenderAccountID);
        };
        // The host listens to messages as they are selected, and a client to those added for
        // display. Both go through the same filter, so their lines can be compared.
        if (GameProgram().IsHost()) { // the host doesn't show anything itself
            messages.EventSelectCommand += onMessage;
            messages.EventSelectSmiley += onMessage;
        } else {
            messages.EventAddSmiley += onMessage;
        }
        Battle().ScoreController->EventDominationTriggered += [this](TeamType team) { Add("{0} dominates", team); };
        Battle().InteractivObjectManager->EventObjectRegistered +=
            [this](InteractiveObject& object) { Add("{0} appears as {1}", object.Name, object.UID()); };
        Battle().RobBuildingController->EventRobbingHouseEnter +=
            [this](RobBuilding& house) { Add("house {0} is robbed", house.Desc->ID()); };
        // Covers the ships that exist now; a ship added to the list later would not be recorded.
        // Recording must therefore start once the ships have been created.
        for (const auto& ship : Battle().DrakarManager->Objects)
            ship->EventBreak += [this](Drakar& broken, const PunchInfo&, bool) { Add("ship {0} burns", broken.UID()); };
        SessionController& sessionController = *Session().SessionController;
        // The value is part of the line, so a change to true and a change to false are told apart.
        sessionController.EventCharacterSurrenderChange +=
            [this](Team&, int32_t account, bool value) { Add("{0} votes to surrender: {1}", account, value); };
        sessionController.EventChangeWaitSurrender +=
            [this](TeamType team, bool value) { Add("{0} surrenders: {1}", team, value); };
    }

private:
    static bool AreTeammates(int32_t first, int32_t second) {
        // The lookup is dereferenced unchecked, so both accounts must belong to the session.
        const auto team = [](int32_t player) { return Session().GetSessionInfoPlayerByAccount(player)->TeamUID; };
        return team(first) == team(second);
    }
    static bool IsReceivedBy(int32_t account, const ZR_Core::BattleMessageDesc& message) {
        // Senders see their own private messages: one from account 5 to account 7 is recorded for
        // 5 and 7, but not for 9. Team messages reach the sender's side, and other types reach
        // everyone.
        switch (message.RecipientType) {
        case ZR_Core::MessageRecipientType::Player:
            return account == message.ReceiverAccountID || account == message.SenderAccountID;
        case ZR_Core::MessageRecipientType::Team: return AreTeammates(account, message.SenderAccountID);
        default: return true;
        }
    }
    // The parameters follow the order of the event, with the zone before the number of torches,
    // although the text names the torches first. The casts to int are there because uint8_t is a
    // character type and could be printed as a character.
    void AddTorches(TeamType team, uint8_t zone, uint8_t torches) {
        LastTorchesTime = ZR_Core::Managers::TimeManager::RealtimeSinceStartup();
        Add("{0} carries {1} torches into zone {2}", team, int(torches), int(zone));
    }
    void Add(std::string_view text, const auto&... values) { Items.push_back(base::Format(text, values...)); }
};
