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

// What a message does to the present battle is a function with the name of the message:
//
//   void CmdSetTarget(const CmdSetTargetDesc& command) { Session().SetTarget(HumanOf(command, ...), ...); }
//
// The same one runs on the battle host, when a player asks for something, and on every client, when the host says that
// it has happened. It throws ValidateException before it changes anything. At the end of its file stands who may send
// the message, and for whom a player may:
//
//   FromFighters<CmdWantMove, ForHimself{}>(handlers); // as long as there is fighting; the host alone hears it
//   FromFightersToAll<CmdSetTarget, &CmdSetTargetDesc::CharacterUID>(handlers); // the host tells it to everybody
//   FromPlayers<CmdLeaveBattle, &CmdLeaveBattleDesc::AccountID>(handlers); // from the countdown to the end
//   FromHost<CmdAutoUnLock, CmdSpringboardJump>(handlers);

namespace ZR_MultiplayerCore {

using BX::Network::CmdHandlerContainer;

/// All of this folder, for the connections of a client or of a battle host. Who handles a message in another way
/// registers his handler first.
void RegisterBattleHandlers(CmdHandlerContainer& handlers);

// The tables, each at the end of its file.
void RegisterSteeringHandlers(CmdHandlerContainer& handlers);
void RegisterFightingHandlers(CmdHandlerContainer& handlers);
void RegisterEffectHandlers(CmdHandlerContainer& handlers);
void RegisterArenaHandlers(CmdHandlerContainer& handlers);
void RegisterRespawnHandlers(CmdHandlerContainer& handlers);
void RegisterCourseHandlers(CmdHandlerContainer& handlers);
void RegisterJoiningHandlers(CmdHandlerContainer& handlers);

// ---- On the battle host

// No game of ours asks for what these refuse, so whoever does is thrown out.

/// The player who has sent a command. Refuses who takes no part in the battle.
ZR_Core::SessionInfoPlayer& SenderOf(const CmdDesc& command);

// Whether a character or an account is the sender's. A uid that nobody has is no stranger's.
bool IsOfSender(const CmdDesc& command, uint32_t characterUID);
bool IsOfSender(const CmdDesc& command, int32_t accountID);
[[noreturn]] void RefuseStranger(const CmdDesc& command);

/// When players may ask for something.
enum class Turn : uint8_t { Never, InBattle, InFight };
/// Refuses what comes before or after. Its sender may be honest, and his message late.
void RequireTurn(const CmdDesc& command, Turn turn);

/// Of the messages that the battle host tells to all players once it has followed them.
std::set<const BX::Network::NetMessageTypeInfo*>& TypesForAll();

/// The message names nobody: each player sends it for himself.
struct ForHimself {};

template <class F> struct MessageOfFunction;
template <class M> struct MessageOfFunction<void (*)(M&)> { using Type = std::remove_const_t<M>; };

/// Each of `SpeaksFor` gives a character's uid or an account's id: a member of the message, or a function.
template <auto Run, Turn When, auto... SpeaksFor>
struct BattleHandler : BX::Network::CmdHandler<typename MessageOfFunction<decltype(Run)>::Type> {
    void Validate() override {
        if (!Main().IsHost()) return;
        if (When == Turn::Never || !(IsAllowed<SpeaksFor>() && ...)) RefuseStranger(*this->Desc);
        RequireTurn(*this->Desc, When);
    }
    void Execute() override { Run(*this->Desc); }

private:
    template <auto Of> bool IsAllowed() const {
        if constexpr (std::same_as<std::remove_cv_t<decltype(Of)>, ForHimself>)
            return true;
        else
            return IsOfSender(*this->Desc, std::invoke(Of, *this->Desc));
    }
};

/// Players command nobody but themselves.
template <auto Run, auto First, auto... SpeaksFor> void FromPlayers(CmdHandlerContainer& handlers) {
    handlers.Register<BattleHandler<Run, Turn::InBattle, First, SpeaksFor...>>();
}
template <auto Run, auto First, auto... SpeaksFor> void FromFighters(CmdHandlerContainer& handlers) {
    handlers.Register<BattleHandler<Run, Turn::InFight, First, SpeaksFor...>>();
}
/// All players follow it, the sender too: his own program does nothing before.
template <auto Run, auto First, auto... SpeaksFor> void FromFightersToAll(CmdHandlerContainer& handlers) {
    FromFighters<Run, First, SpeaksFor...>(handlers);
    TypesForAll().insert(
        &BX::Network::NetMessageModule::GetNetMessageTypeInfo<typename MessageOfFunction<decltype(Run)>::Type>());
}
/// The battle host itself refuses these.
template <auto... Run> void FromHost(CmdHandlerContainer& handlers) {
    handlers.Register<BattleHandler<Run, Turn::Never>...>();
}

// ---- Who and what commands name

/// Also a dead one. None when he doesn't take part.
base::Ptr<CharacterHuman> TryHuman(uint32_t uid);
/// Throws ValidateException with the comment and the uid.
CharacterHuman& HumanOf(const CmdDesc& command, uint32_t uid, std::string_view comment = "Can't get target with uid ");
/// Throws KeyNotFoundException, which closes the connection.
CharacterHuman& StrictHuman(uint32_t uid);
/// The fighters, in this order; null for who isn't here, so that he still counts.
BXList<base::Ptr<CharacterHuman>> HumansOf(const BXList<uint32_t>& uids);
inline CharacterModeControllerHumanNormal& ModeOf(const CharacterHuman& human) {
    return *human.Locomotion().ModeNormal;
}
template <class T> base::Ptr<T> TryTarget(uint32_t uid) { return Battle().TargetController->TryGetUidTarget<T>(uid); }

/// Something that the battle host has counted is about to come here too. A client that still loads gets its count
/// later.
void ReserveTargetUIDForLoadedClient();

/// A player's ship with his heroes aboard. Throws KeyNotFoundException for an account that doesn't take part.
void CreateDrakar(DrakarRespawnData& data);

/// What a player asks for and the host may refuse. Clients follow what the host has decided.
inline void Require(const CmdDesc& command, bool condition, std::string_view comment) {
    if (Main().IsHost() && !condition) throw ValidateException(command, comment);
}
inline void RequirePlace(const CmdDesc& command, Vector3f place) {
    const auto isNear = [](float number) { return std::abs(number) <= base::Limits::BattleReach; };
    Require(command, isNear(place.X) && isNear(place.Y) && isNear(place.Z), "There is no such place");
}
/// The games of the others would stumble over a value that they have no name for.
template <base::NamedEnum... E> void RequireKnown(const CmdDesc& command, E... values) {
    Require(command, !(base::EnumName(values).empty() || ...), "Nobody knows that");
}

}
