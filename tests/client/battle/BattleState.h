#pragma once

#include "base/BinaryReader.h"
#include "base/RecordJson.h"
#include "base/RecordType.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "protocol/battle/JoiningCommands.h"

#include <gmock/gmock.h>

// Compares the battle state of a host with that of its clients.

namespace ZR_MultiplayerCore {

inline base::Bytes Serialize(const CmdDesc& message) {
    base::BinaryWriter writer;
    message.WriteTo(writer);
    return base::ToBytes(writer.Written());
}
template <class M> base::Ref<M> Deserialize(const base::Bytes& bytes) {
    auto message = CmdDesc::Get<M>();
    base::BinaryReader reader(bytes);
    message->ReadFrom(reader);
    EXPECT_EQ(reader.Remaining(), 0u);
    return message;
}

/// Removes what may differ even for a client that has just received the state: the order of accounts, the weapons of
/// throwers who have left, the positions of robbers, current actions, and names, which depend on who controlled a
/// character when it joined.
inline void RemoveUnstableValues(CmdStartGameDesc& state) {
    std::ranges::sort(state.AccountLogInfo, {}, &AccountLogInfo::AccountID);
    std::set<uint32_t> uids;
    for (auto& human : state.CharactersSyncData) {
        uids.insert(human.UID);
        if (human.LocomotionSyncData.ModeControllerSyncData.ProcessRobbingSyncData.IsRobbing) human.Position = {};
        human.Name.clear();
        human.TargetDir = human.TargetPoint = {};
        human.HasTarget = human.IsRunToTarget = false;
        human.TargetType = {};
        human.TargetUID = 0;
        human.LocomotionSyncData = {};
    }
    for (const auto& [thrower, info] : ThrowingManager::Snapshot(state.ThrowingInfos))
        if (!uids.contains(thrower)) state.ThrowingInfos.Remove(thrower);
}

/// Calls `use` for each time in the state. Clients that receive an event late have a later time.
template <class F> void ForEachTime(CmdStartGameDesc& state, F use) {
    for (auto& human : state.CharactersSyncData) {
        for (auto& time : human.AbilityLastActivateTimes) use(time);
        use(human.StunningTime);
    }
    for (auto& slot : state.RespawnControllerSyncData.Slots) use(slot.DeadTime);
    for (auto& [account, time] : state.FatalityActivationTimes) use(time);
    for (auto& building : state.RobBuildingInfos) use(building.StartRobbingTime);
    for (auto& hero : state.BattleStatisticsInfo)
        for (auto& [type, times] : hero.Info) std::ranges::for_each(times, use);
}

/// Removes what each program counts or simulates for itself.
inline void RemoveLocalValues(CmdStartGameDesc& state) {
    ForEachTime(state, [](float& time) { time = 0; });
    state.CurrentBattleTime = 0;
    state.StartBattleTime = 0; // uses the device's clock
    for (auto& human : state.CharactersSyncData) {
        if (human.ControlType == CharacterControlType::LocalPlayer)
            human.ControlType = CharacterControlType::RemotePlayer;
        human.ComboActionCurrentTime = 0;
        human.ActiveActions.Clear();
        human.AppliedComboActions.Clear();
    }
    for (auto& hero : state.StatisticsInfo) // seconds played and metres moved
        for (auto& [type, count] : hero.Info)
            if (base::EnumName(type).starts_with("TotalPlayed") ||
                type == ZR_Core::StatisticsActionType::TotalMetersMoved)
                count = 0;
    for (auto& [hero, heroState] : state.DrakkarCharacterStates) // clients don't know which heroes others will spawn
        if (heroState == DrakarCharacterState::PreparingToSpawn) heroState = DrakarCharacterState::Wait;
    for (auto& breakable : state.BreakableInfos) breakable.BusyBreakableTargetPoints.Clear(); // chosen by bots
    state.SimpleBreakableStates.Clear(); // fences and jugs are also broken by characters that run into them
    state.ThrowingInfos.Clear();
    state.ThrowedWeaponsInfos.Clear(); // clients throw weapons a little later
}

inline void AddDifferences(const base::Json& host, const base::Json& client, const std::string& path, double tolerance,
                           std::vector<std::string>& differences) {
    if (host == client) return;
    const size_t memberCount = std::max(host.Members().size(), client.Members().size());
    const size_t itemCount = std::max(host.Items().size(), client.Items().size());
    if (memberCount + itemCount == 0) {
        const auto hostNumber = host.TryGet<double>(), clientNumber = client.TryGet<double>();
        if (hostNumber && clientNumber && std::abs(*hostNumber - *clientNumber) <= tolerance) return;
        differences.push_back(path + ": " + host.ToString() + " / " + client.ToString());
    }
    for (size_t i = 0; i < memberCount; ++i) {
        const std::string& name = (i < host.Members().size() ? host : client).Members()[i].Name;
        AddDifferences(host[name], client[name], path + "." + name, tolerance, differences);
    }
    for (size_t i = 0; i < itemCount; ++i)
        AddDifferences(host[i], client[i], path + "[" + std::to_string(i) + "]", tolerance, differences);
}

/// Returns the members that differ, and how. Numbers may differ by `tolerance`.
inline std::vector<std::string> FindDifferences(CmdStartGameDesc& host, CmdStartGameDesc& client,
                                                double tolerance = 0) {
    std::vector<std::string> differences;
    for (const base::Member& member : host.AsRecord().Type.Members())
        member.Get(host.AsRecord().Object, [&](const void* hostValue) {
            member.Get(client.AsRecord().Object, [&](const void* clientValue) {
                if (base::AreEqual(*member.Type, hostValue, clientValue)) return;
                const std::string hostJson = base::ToJson(*member.Type, hostValue, base::CompactJson),
                                  clientJson = base::ToJson(*member.Type, clientValue, base::CompactJson);
                if (hostJson == clientJson) return (void)differences.emplace_back(member.Name); // this type has no JSON
                AddDifferences(base::Json::Parse(hostJson), base::Json::Parse(clientJson), std::string(member.Name),
                               tolerance, differences);
            });
        });
    return differences;
}

}
