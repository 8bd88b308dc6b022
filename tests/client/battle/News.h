/*
 * Turns events of a running battle into lines of text. Begin subscribes handlers to the
 * controllers of the current battle and session; a handler formats one line and Add appends it to
 * Items, so the lines stand in the order in which the events were raised. The handlers capture
 * this, so the object must stay at its address for as long as the battle can raise events.
 */
#pragma once

#include "base/Format.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/battle/signals/FireAlertController.h"
#include "game/battle/signals/MapActionController.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/CharacterManager.h"

/// What the feed, the announcer, the map and the menu of a battle hear of it: on its host, or on a player's computer.
class News {
public:
    std::vector<std::string> Items;

    /// Follows the battle from now on.
    void Begin() {
        // Battle() and Session() must already refer to the battle to follow. Begin is meant to run
        // once per battle, as a second call would subscribe the handlers again and double the
        // lines.
        Battle().CharacterManager->EventCharacterDead += [this](Character& victim, const PunchInfo& punch) {
            // A death may have no enemy behind it; NoUID then takes the place of the killer's UID.
            Add("{0} falls to {1}", victim.UID(), punch.m_enemy ? punch.m_enemy->UID() : NoUID);
        };
        Battle().FireAlertController->EventChangeAlertZone += [this](TeamType team, uint8_t zone, uint8_t torches) {
            // The casts make the counts print as numbers, since uint8_t is a character type to
            // many formatters.
            Add("{0} carries {1} torches into zone {2}", team, int(torches), int(zone));
        };
        Battle().MapActionController->EventMapActionRegister +=
            [this](MapAction& signal) { Add("{0} marks {1}", signal.AccountID, signal.MapActionType); };
        Battle().BattleSmileyController->EventAddSmiley +=
            [this](const ZR_Core::BattleMessageDesc& message) { Add("{0} says something", message.SenderAccountID); };
        Battle().ScoreController->EventDominationTriggered += [this](TeamType team) { Add("{0} dominates", team); };
        Battle().InteractivObjectManager->EventObjectRegistered +=
            [this](InteractiveObject& object) { Add("{0} appears as {1}", object.Name, object.UID()); };
        SessionController& outcome = *Session().SessionController;
        outcome.EventCharacterSurrenderChange +=
            [this](Team&, int32_t account, bool value) { Add("{0} votes to surrender: {1}", account, value); };
        outcome.EventChangeWaitSurrender +=
            [this](TeamType team, bool value) { Add("{0} surrenders: {1}", team, value); };
    }

private:
    void Add(std::string_view text, const auto&... values) { Items.push_back(base::Format(text, values...)); }
};
