/*
 * Takes the client from a host's answer to a running battle in two commands. CmdConnectAnswer
 * either disconnects or fills the session with the host's settings and players, queues the
 * preparation of characters and has the arena loaded. CmdStartGame then converts the start time to
 * the local clock, applies the battle data and shows the game. Both work on the shared Session(),
 * and in a replay both skip steps for a live battle, such as saving the profile or starting voice
 * chat.
 */
#include "client/battle/session/BattleJoinHandlers.h"

#include "app/profile/Profile.h"
#include "app/sound/SoundManager.h"
#include "client/IClientWorkflow.h"
#include "client/battle/session/MultiPlayerSessionClient.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/CallIfRegistered.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "logging/AotLog.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/EffectCommands.h"
#include "protocol/battle/JoiningCommands.h"
#include "services/social/ISocialNetworks.h"

using BX::Core::SingletonManual;
using ZR_Client::IClientWorkflow;

namespace ZR_MultiplayerCore {
namespace {

IBattleHostConnection& Host() { return *SingletonManual<IBattleHostConnection>::Instance(); }

// ---- The host admits the player

struct CmdConnectAnswer : BX::Network::CmdHandler<CmdConnectAnswerDesc> {
    void Execute() override;

private:
    void RecordAdmission() const;
    void AddPlayers() const;
    void PrepareCharacters() const;
};

void CmdConnectAnswer::Execute() {
    using Aldermoor::Logging::AotLog;
    // A rejected player leaves before the session, the static flags or the profile are touched.
    if (Desc->CanConnect != CanConnectResult::Allow) {
        AotLog::Error("The battle host has rejected the player: {Result}", Desc->CanConnect);
        return Host().DisconnectFromBattleHost();
    }
    BattleSessionBase& session = Session();
    BX::Core::BooleanGuard::ShouldBeTrue(session.ArenaType() == Desc->ArenaType, "Invalid arena type.");
    Character::NeedLoggingHealthCallstacks = Desc->NeedLoggingHealthCallstacks;
    Character::NeedValidateHealthEquality = Desc->NeedValidateHealthEquality;
    CmdCharacterEffectDesc::ReportAlreadySaved = false; // each battle may report one effect with an unknown UID
    GameProgram().IsDeveloperMode = Desc->IsDeveloperMode;
    session.LocalIDOnServer = Desc->ClientId;
    session.BattleLevel = Desc->BattleLevel;
    // A replay must not overwrite the battle ID and attempt count saved for a live battle.
    if (!GameProgram().IsReplay()) RecordAdmission();
    AddPlayers();
    session.SetLocalPlayerSessionState(SessionInfoPlayer::State::Loading);
    PrepareCharacters();
    if (!GameProgram().IsReplay()) SingletonManual<IClientWorkflow>::Instance()->LoadMultiplayerBattle(Desc->ArenaType);
}

/// If the game restarts from now on, the player returns to this battle.
void CmdConnectAnswer::RecordAdmission() const {
    if (const auto client = dynamic_cast<MultiPlayerSessionClient*>(&Session())) client->OnAdmitted(*Desc);
    AuthenticationSettings& account = Profile::Instance().AuthenticationSettings;
    account.BattleConnectAttempsCount = 0;
    account.BattleID = Desc->BattleID;
    Profile::Instance().SaveAuthenticationSettings();
    CallIfRegistered(&IFacebook::LogEvent, FacebookEvents::ContentView,
                     EventParams{{"fb_content_type", "Battle"}, {"fb_content_id", Desc->BattleID}});
}

void CmdConnectAnswer::AddPlayers() const {
    BattleSessionBase& session = Session();
    // Counted afresh from this answer: with ten players of whom four are bots, the loop ends at 4.
    session.BotsCount = 0;
    for (const auto& player : Desc->SessionInfoPlayers) {
        session.BotsCount += player->IsBot();
        // In a replay nobody counts as local, even if the viewer's own account took part in the
        // battle.
        const bool isLocalPlayer =
            !GameProgram().IsReplay() && player->AccountID == Profile::Instance().AuthenticationSettings.PlayerID;
        // The session gets clones, so it doesn't share these objects with the command. Each
        // account except the local one needs an entry in AccountGameplayInfos; in a replay that
        // means all of them.
        session.AddSessionInfoPlayer(player->Clone(), isLocalPlayer
                                                          ? Desc->LocalAccountGameplayInfo.Clone()
                                                          : Desc->AccountGameplayInfos[player->AccountID]->Clone());
    }
    // Runs once all players are added. An account without an entry in PlayersSurrenderState keeps
    // its flag as it is.
    for (const Team* team : {session.Team1.Get(), session.Team2.Get()})
        for (const auto& [account, player] : team->Players)
            if (const bool* isSurrendered = Desc->PlayersSurrenderState.Find(account))
                player->IsSurrendered = *isSurrendered;
}

void CmdConnectAnswer::PrepareCharacters() const {
    auto& steps = SingletonManual<IMultiplayerManager>::Instance()->MPSession()->AsyncContainer;
    for (const auto& data : Desc->CharactersRespawnData)
        steps.AddAsyncController(base::Make<ResourcesPreparingController>(data));
}

// ---- The arena is loaded, and the host has sent the battle

struct CmdStartGame : BX::Network::CmdHandler<CmdStartGameDesc> {
    void Execute() override {
        const bool isReplay = GameProgram().IsReplay();
        if (!isReplay) CallIfRegistered(&IBattleVoiceController::OnGameStarted, *Desc);
        // Both branches give the battle's start on the local clock. If a replay is 30 s into the
        // battle when that clock shows 100, the start was at 70. In a live battle
        // BattleHostDeltaTime is how far the host's clock is ahead: a start at 500 there, with a
        // difference of 380, is 120 here.
        const float startOnOurClock = isReplay ? TimeManager::RealtimeSinceStartup() - Desc->CurrentBattleTime
                                               : Desc->StartBattleTime - Host().BattleHostDeltaTime;
        Desc->ApplyToBattle(startOnOurClock);
        Session().SetLocalPlayerSessionState(SessionInfoPlayer::State::Loaded);
        SingletonManual<IClientWorkflow>::Instance()->GameShow();
        Session().SetSessionState(Desc->SessionState);
    }
};

}
}

void BattleJoinHandlers::Register() {
    using namespace ZR_MultiplayerCore;
    CmdHandlerContainer::RegisterHandlers<CmdConnectAnswer, CmdStartGame>();
    RegisterBattleHandlers(*CmdHandlerContainer::ProgramHandlers());
}
