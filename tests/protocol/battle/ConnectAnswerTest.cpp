/*
 * Checks which private data of players leaves the server in a CmdConnectAnswerDesc, and which of
 * it gets into replays. The tests build one answer for two players, send it through the real
 * message framing and look at what can be read from the bytes. The replay test uses the same
 * framed bytes, since a recorder stores messages in that form.
 */
#include "protocol/battle/ConnectAnswer.h"

#include "net/core/NetMessageFraming.h"
#include "protocol/battle/ReplayRecorder.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore {
namespace {

using BX::Network::NetMessageFailure;
namespace NetMessageModule = BX::Network::NetMessageModule;

/// Returns the answer for the first of two players, who has voted to surrender.
base::Ref<CmdConnectAnswerDesc> MakeConnectAnswer() {
    auto answer = CmdDesc::Get<CmdConnectAnswerDesc>();
    answer->ClientId = 7;
    answer->SceneVersion = 1LL << 40;
    // Both accounts get the same name and key, so that the tests can tell by the place where these
    // appear whether they belong there. The levels differ: 10002 - 10000 = 2.
    for (const int32_t account : {10001, 10002}) {
        answer->SessionInfoPlayers.Add(base::Make<SessionInfoPlayer>(/*isBot*/ false, account, TeamType::Team1, 2));
        const auto info = base::Make<ZR_Core::AccountGameplayInfo>();
        info->AccountLevel = account - 10000;
        info->PlayerName = "Freya";
        info->SecretKey = "sesame";
        answer->AccountGameplayInfos.Add(account, info);
    }
    // The receiver's own data is a separate copy, which keeps its name and key when it is sent.
    // The entries by account lose both.
    answer->LocalAccountGameplayInfo.CopyFrom(*answer->AccountGameplayInfos[10001]);
    answer->PlayersSurrenderState.Add(10001, true);
    return answer;
}

base::Bytes AddFraming(const CmdDesc& message) {
    NetMessageFailure failure;
    base::BinaryWriter bytes;
    EXPECT_TRUE(NetMessageModule::TrySerialize(
        message, BX::Network::NetMessageSendInfo(message.TypeInfo().DefaultSendModes), bytes, failure));
    return base::ToBytes(bytes.Written());
}

base::Ref<CmdConnectAnswerDesc> Read(base::ByteView bytes) {
    return base::As<CmdConnectAnswerDesc>(NetMessageModule::TryDeserializeNetMessage(bytes));
}

TEST(CmdConnectAnswer, ContainsPrivateDataOnlyOfItsReceiver) {
    const auto answer = MakeConnectAnswer();
    const auto read = Read(AddFraming(*answer));
    ASSERT_TRUE(read);
    EXPECT_EQ(read->ClientId, 7);
    // This value needs more than 32 bits, so it would be read as 0 if its upper half were lost.
    EXPECT_EQ(read->SceneVersion, 1LL << 40);
    ASSERT_EQ(read->SessionInfoPlayers.Count(), 2);
    EXPECT_EQ(read->SessionInfoPlayers[1]->AccountID, 10002);
    EXPECT_EQ(read->SessionInfoPlayers[1]->CharacterSlotCount(), 2);
    EXPECT_EQ(read->LocalAccountGameplayInfo.SecretKey, "sesame");
    EXPECT_EQ(read->LocalAccountGameplayInfo.PlayerName, "Freya");
    EXPECT_EQ(read->AccountGameplayInfos[10002]->AccountLevel, 2);
    EXPECT_EQ(read->AccountGameplayInfos[10002]->SecretKey, std::nullopt);
    EXPECT_EQ(read->AccountGameplayInfos[10002]->PlayerName, "");
    EXPECT_TRUE(read->PlayersSurrenderState[10001]);
    EXPECT_THAT(answer->ToString("json"), testing::Not(testing::HasSubstr("sesame"))); // the text in logs
}

TEST(ReplayRecorder, RecordsEverythingExceptThePlayersKey) {
    ReplayRecorder recorder;
    const base::Bytes disconnect = AddFraming(*CmdDesc::Get<CmdDisconnectDesc>());
    const base::Bytes withKey = AddFraming(*MakeConnectAnswer());
    recorder.Record(0, withKey);
    recorder.Record(1.5f, disconnect);
    const auto& replay = recorder.Replay;
    ASSERT_EQ(replay.CmdDescs.Count(), 2);
    EXPECT_EQ(replay.CmdDescs[1].CmdTime, 1.5f);
    // A message without a key is stored byte for byte.
    EXPECT_EQ(replay.CmdDescs[1].DescData, disconnect);
    const auto answer = Read(replay.CmdDescs[0].DescData);
    ASSERT_TRUE(answer);
    EXPECT_EQ(answer->LocalAccountGameplayInfo.SecretKey, std::nullopt);
    EXPECT_EQ(answer->LocalAccountGameplayInfo.PlayerName, "Freya");

    ZR_Core::ReplayData old; // an old replay, which still contains the key
    old.CmdDescs.Add({0, withKey});
    const auto read = ZR_Core::ReplayUtils::DeserializeReplay(ZR_Core::ReplayUtils::SerializeReplay(old));
    // Reading an old replay must result in the same bytes as recording the message now, so both
    // ways have to remove the key in the same manner.
    EXPECT_EQ(read.CmdDescs[0].DescData, replay.CmdDescs[0].DescData);
}

}
}
