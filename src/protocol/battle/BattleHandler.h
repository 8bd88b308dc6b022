#pragma once

#include "base/Limits.h"
#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TargetController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterHuman.h"
#include "net/core/CmdHandler.h"
#include "protocol/core/CommandBases.h"
#include "protocol/core/ValidateException.h"

// The effect of each message on the current battle is a function with the message's name:
//
//   void CmdSetTarget(const CmdSetTargetDesc& command) { Session().SetTarget(RequireHuman(command, ...), ...); }
//
// The same function runs on the battle host when a player requests something, and on every client when the host says
// that it has happened. For an invalid message, it throws ValidateException and changes nothing. The table at the end
// of each file says who may send the message, and for whom a player may send it:
//
//   FromFighters<CmdWantMove, NamesNoPlayer{}>(handlers); // during the fight; only the host gets it
//   FromFightersToAll<CmdSetTarget, &CmdSetTargetDesc::CharacterUID>(handlers); // the host forwards it to everybody
//   FromPlayers<CmdLeaveBattle, &CmdLeaveBattleDesc::AccountID>(handlers); // from the countdown to the end
//   FromHost<CmdAutoUnLock, CmdSpringboardJump>(handlers);

namespace ZR_MultiplayerCore {

using BX::Network::CmdHandlerContainer;

/// Registers all handlers of this folder, for the connections of a client or of a battle host. To handle a message
/// differently, register your own handler for it before this call.
void RegisterBattleHandlers(CmdHandlerContainer& handlers);

// Each of these functions is the table at the end of its file.
void RegisterSteeringHandlers(CmdHandlerContainer& handlers);
void RegisterFightingHandlers(CmdHandlerContainer& handlers);
void RegisterEffectHandlers(CmdHandlerContainer& handlers);
void RegisterArenaHandlers(CmdHandlerContainer& handlers);
void RegisterRespawnHandlers(CmdHandlerContainer& handlers);
void RegisterCourseHandlers(CmdHandlerContainer& handlers);
void RegisterJoiningHandlers(CmdHandlerContainer& handlers);

// ---- On the battle host

// Senders who aren't in the battle, act for another player or send a message that only the host may send get kicked,
// since our clients never do that.

/// The player who sent the command. Throws if the sender isn't in the battle.
ZR_Core::SessionInfoPlayer& SenderOf(const CmdDesc& command);

// True if the character or account belongs to the sender. A UID that doesn't exist counts as the sender's, because the
// character may just have left the battle.
bool BelongsToSender(const CmdDesc& command, uint32_t characterUID);
bool BelongsToSender(const CmdDesc& command, int32_t accountID);
[[noreturn]] void KickSender(const CmdDesc& command);

/// When players may send a message.
enum class BattlePhase : uint8_t { Never, InBattle, InFight };
/// Throws ValidateException outside this phase, or if the sender is still loading or has left. The sender isn't kicked,
/// since an honest client's message may be late.
void RequirePhase(const CmdDesc& command, BattlePhase phase);

/// The types of messages that the battle host sends to all players after executing them.
std::set<const BX::Network::NetMessageTypeInfo*>& BroadcastTypes();

/// For messages that don't say whom they act for: they always act for the sender.
struct NamesNoPlayer {};

template <class F> struct FunctionMessage;
template <class M> struct FunctionMessage<void (*)(M&)> { using Type = std::remove_const_t<M>; };

/// Players may only send the message if all characters and accounts that it acts for are their own. `SpeaksFor` finds
/// these: each is a member of the message or a function, and returns a character's UID or an account's ID.
template <auto Run, BattlePhase When, auto... SpeaksFor>
struct BattleHandler : BX::Network::CmdHandler<typename FunctionMessage<decltype(Run)>::Type> {
    void Validate() override {
        if (!GameProgram().IsHost()) return;
        if (When == BattlePhase::Never || !(IsAllowed<SpeaksFor>() && ...)) KickSender(*this->Desc);
        RequirePhase(*this->Desc, When);
    }
    void Execute() override { Run(*this->Desc); }

private:
    template <auto GetOwner> bool IsAllowed() const {
        if constexpr (std::same_as<std::remove_cv_t<decltype(GetOwner)>, NamesNoPlayer>)
            return true;
        else
            return BelongsToSender(*this->Desc, std::invoke(GetOwner, *this->Desc));
    }
};

// Players can only send commands for themselves, so at least one SpeaksFor is required: `First`.
template <auto Run, auto First, auto... SpeaksFor> void FromPlayers(CmdHandlerContainer& handlers) {
    handlers.Register<BattleHandler<Run, BattlePhase::InBattle, First, SpeaksFor...>>();
}
template <auto Run, auto First, auto... SpeaksFor> void FromFighters(CmdHandlerContainer& handlers) {
    handlers.Register<BattleHandler<Run, BattlePhase::InFight, First, SpeaksFor...>>();
}
/// All players execute it, including the sender, whose client waits for the host's message.
template <auto Run, auto First, auto... SpeaksFor> void FromFightersToAll(CmdHandlerContainer& handlers) {
    FromFighters<Run, First, SpeaksFor...>(handlers);
    BroadcastTypes().insert(
        &BX::Network::NetMessageModule::GetNetMessageTypeInfo<typename FunctionMessage<decltype(Run)>::Type>());
}
/// The battle host rejects these messages if a client sends them.
template <auto... Run> void FromHost(CmdHandlerContainer& handlers) {
    handlers.Register<BattleHandler<Run, BattlePhase::Never>...>();
}

// ---- Characters named by commands

/// Also finds dead characters. Returns null if the character isn't in the battle.
base::Ptr<CharacterHuman> TryHuman(uint32_t uid);
/// Throws ValidateException with the comment and the UID. Players can't control their companions, so on the host it
/// also throws for these.
CharacterHuman& RequireHuman(const CmdDesc& command, uint32_t uid,
                             std::string_view comment = "Can't get target with uid ");
/// Throws KeyNotFoundException, which closes the connection.
CharacterHuman& GetHumanOrDisconnect(uint32_t uid);
/// The characters in the same order. Absent ones are null, because effects on them still use up effect IDs.
BXList<base::Ptr<CharacterHuman>> HumansOf(const BXList<uint32_t>& uids);
inline CharacterModeControllerHumanNormal& ModeOf(const CharacterHuman& human) {
    return *human.Locomotion().ModeNormal;
}
template <class T> base::Ptr<T> TryTarget(uint32_t uid) { return Battle().TargetController->TryGetUidTarget<T>(uid); }

/// Advances the UID counter, because the battle host has assigned a UID to something that is about to be created here.
/// Clients that are still loading get the counter later.
void ReserveTargetUIDForLoadedClient();

/// Creates a player's ship with the heroes aboard. Throws KeyNotFoundException if the account isn't in the battle.
void CreateDrakar(DrakarRespawnData& data);

/// Checks a player's request. This only happens on the host: clients follow its decisions.
inline void Require(const CmdDesc& command, bool condition, std::string_view comment) {
    if (GameProgram().IsHost() && !condition) throw ValidateException(command, comment);
}
inline void RequirePosition(const CmdDesc& command, Vector3f position) {
    const auto isNear = [](float number) { return std::abs(number) <= base::Limits::MaxBattleCoordinate; };
    Require(command, isNear(position.X) && isNear(position.Y) && isNear(position.Z), "The position is out of range");
}
/// Rejects enum values without a name, which the other clients couldn't handle.
template <base::NamedEnum... E> void RequireNamed(const CmdDesc& command, E... values) {
    Require(command, !(base::EnumName(values).empty() || ...), "Unknown enum value");
}

}
