#include "protocol/core/MultiplayerCommands.h"

#include "base/RecordType.h"
#include "net/core/CmdDesc.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {
namespace {

using BX::Network::CmdDesc;
using testing::ElementsAre;
using testing::Pair;

/// The commands of version 760. New commands come after these.
std::span<const CommandInfo> FirstCommands() { return MultiplayerCommands::All().first(418); }

/// Counts the commands for which `textOf` returns the same text.
std::map<std::string, int> CountBy(auto textOf) {
    std::map<std::string, int> counts;
    for (const CommandInfo& command : FirstCommands()) ++counts[textOf(command)];
    return counts;
}

TEST(MultiplayerCommands, AreNumberedInTheOrderOfTheirNames) {
    int32_t typeId = 10000;
    for (const CommandInfo& command : MultiplayerCommands::All()) {
        if (typeId == 10110) ++typeId; // no command uses this number
        EXPECT_EQ(command.TypeId, typeId++) << command.Name;
    }
    const auto commands = FirstCommands();
    EXPECT_STREQ(commands[0].Name, "CmdCanConnectDesc");
    EXPECT_STREQ(commands[1].Name, "CmdDisconnectDesc");
    // The commands of challenges come last, and are sorted on their own.
    const auto challenges = std::ranges::find(commands, 10403, &CommandInfo::TypeId);
    for (const auto part : {std::span(commands.begin() + 2, challenges), std::span(challenges, commands.end())})
        EXPECT_TRUE(std::ranges::is_sorted(part, {}, [](auto& command) { return std::string_view(command.Name); }));
    EXPECT_GE(CmdDesc::Version, 760);
}

TEST(MultiplayerCommands, HaveTheirSendersAndTheirOrder) {
    EXPECT_THAT(CountBy([](auto& command) { return base::EnumText(command.AllowedSources); }),
                ElementsAre(Pair("BattleHost", 87), Pair("BattleHostOrClient", 15), Pair("Client", 159),
                            Pair("CommunicationServer", 1), Pair("Host", 86), Pair("Host, Client", 3),
                            Pair("Host, LobbyServer", 2), Pair("Host, LobbyServer, BattleHost", 1),
                            Pair("Host, LobbyServer, BattleHost, CommunicationServer, ScheduleServer", 1),
                            Pair("LobbyServer", 12), Pair("MasterServer", 9), Pair("MasterServer, Host", 4),
                            Pair("MasterServer, Host, LobbyServer", 2),
                            Pair("MasterServer, Host, LobbyServer, BattleHost, CommunicationServer", 1),
                            Pair("None", 35)));
    // "Host" means that the village host accepts the command at any time, "Host after X" that it does so only after X.
    // It refuses all other commands.
    const auto order = [](const CommandInfo& command) {
        const auto& [server, prevCmd] = command.Sequence;
        return base::EnumText(server) + (prevCmd ? std::string(" after ") + prevCmd : "");
    };
    EXPECT_THAT(CountBy(order), ElementsAre(Pair("Host", 18), Pair("Host after CmdGetVillageDesc", 144),
                                            Pair("Host after CmdSyncGameTimeDesc", 1),
                                            Pair("LobbyServer after CmdCanConnectLobbyServerDesc", 1),
                                            Pair("LobbyServer after CmdStartBattleDesc", 2), Pair("None", 252)));
}

/// The table finds classes by their names. If it misspelt a name, that class would have no number.
TEST(MultiplayerCommands, EachClassHasItsNumber) {
    for (const CommandInfo& command : MultiplayerCommands::All())
        EXPECT_TRUE(BX::Network::NetMessageModule::MayGetNetMessageTypeInfo(command.TypeId)) << command.Name;
    const auto isOfGame = [](const std::string& name) {
        return name.starts_with("ZR") || name.starts_with("BX.Challenges.");
    };
    for (const base::RecordType* type : base::RecordType::All())
        if (type->Is(base::RecordTypeOf<CmdDesc>()) && type->Traits().Create && isOfGame(type->Name()))
            EXPECT_NO_THROW(BX::Network::NetMessageModule::GetNetMessageTypeInfo(*type));
}

}
}
