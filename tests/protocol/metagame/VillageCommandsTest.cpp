/*
 * Checks how village commands behave when they are converted to bytes and back. Most tests take a
 * command from CmdDesc::Get, serialize it, and compare the hex text or read the bytes into another
 * object with Read. The others check the event that an executed answer raises, and the log entry
 * that a failed serialization leaves behind.
 */
#include "base/BinaryReader.h"
#include "base/Errors.h"
#include "base/Hex.h"
#include "logging/Logger.h"
#include "protocol/metagame/CardCommands.h"
#include "protocol/metagame/Registration.h"
#include "protocol/metagame/SerializeMessage.h"
#include "protocol/metagame/TraderCommands.h"
#include "protocol/metagame/VillageData.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore::test {
namespace {

void Read(CmdDesc& command, base::ByteView bytes) {
    base::BinaryReader reader(bytes);
    command.ReadFrom(reader);
}

// EventExecute is static, so the listeners outlive the temporary answers. The first Execute calls
// the outer lambda, which adds countCall: calls stays 0. The second calls countCall and gives 1.
// By the third, no listener is left, so the count is still 1. If a listener were removed after its
// call, or not at all, the numbers would differ.
TEST(VillageCommands, AConversionCallsEachListenerOnce) {
    int calls = 0;
    const Handler<> countCall = [&] { ++calls; };
    CmdConvertResourceAnswer::EventExecute += [&] { CmdConvertResourceAnswer::EventExecute += countCall; };
    // Listeners are removed before they are called. The first conversion only adds the second listener.
    for (const int expected : {0, 1, 1}) {
        CmdConvertResourceAnswer().Execute();
        EXPECT_EQ(calls, expected);
    }
}

TEST(VillageCommands, OnlyCardsWithAChoiceContainIt) {
    const auto apply = CmdDesc::Get<CmdApplyCardDesc>(), read = CmdDesc::Get<CmdApplyCardDesc>();
    const auto choice = base::Make<ZR_Core::ValorCardDataForApply>();
    choice->CharacterID = 4;
    apply->SetCardType(CardType::AddValor);
    apply->DataForApply = choice;
    base::Bytes bytes = Serialize(*apply);
    // The card's ID and type, whether it has a choice, and the choice: the hero's ID.
    EXPECT_EQ(base::ToHex(bytes), "00000000"
                                  "71000000"
                                  "01"
                                  "04000000");
    Read(*read, bytes);
    EXPECT_TRUE(base::AreEqual(*read, *apply));
    // The type follows the four bytes of the ID, with its lowest byte first, so byte 4 alone turns
    // 0x71 into another type. The flag at byte 8 still announces a choice, which reading must
    // refuse for this type.
    bytes[4] = static_cast<uint8_t>(CardType::Material);
    EXPECT_THROW(Read(*read, bytes), base::NotImplementedException);
}

// The 24 hex digits compared here are the first 12 bytes: 4 for the type, 1 for the name, 4 and 1
// for the password's length and content, and 1 for each of the two texts.
TEST(VillageCommands, ANewRegistrationHasItsDefaults) {
    // The type, an empty name, a password of one zero byte, and the first two of the other texts, which are empty too.
    EXPECT_EQ(base::ToHex(Serialize(*CmdDesc::Get<CmdRegisterAccountDesc>())).substr(0, 24), "00000000"
                                                                                             "00"
                                                                                             "01000000"
                                                                                             "00"
                                                                                             "00"
                                                                                             "00");
    const auto refusal = CmdDesc::Get<CmdRegisterAccountAnswerDesc>();
    refusal->Error = TextMessage::WrongPlayerName;
    // The error, and two flags for records that are missing.
    EXPECT_EQ(base::ToHex(Serialize(*refusal)), "0c0000000000");
}

TEST(VillageCommands, AVillageThatCantBeSentCausesALogEntry) {
    // Declared before the subscriptions, so that it is destroyed after them: the listener writes
    // to it by reference.
    std::string logged;
    Subscriptions subscriptions;
    subscriptions.Add(BX::Core::Logger::EventLog,
                      [&](auto, const std::string&, const auto& message) { logged += message.ToString(); });
    const auto village = CmdDesc::Get<CmdGetVillageAnswerDesc>();
    village->PlayerEquipmentItems.Add(nullptr);
    EXPECT_THROW(Serialize(*village), base::NullReferenceException);
    EXPECT_THAT(logged, testing::StartsWith("base.NullReferenceException A required object is null."));
}

// The same object is read twice, first with filled lists and then with the data of an untouched
// village. If reading added to the lists instead of replacing them, the 300 clusters would still
// be there in the second comparison.
TEST(VillageCommands, ReadingAVillageReplacesThePreviousOne) {
    const auto first = CmdDesc::Get<CmdGetVillageAnswerDesc>(), second = CmdDesc::Get<CmdGetVillageAnswerDesc>();
    // The number of clusters doesn't fit into one byte.
    for (int cluster = 0; cluster < 300; ++cluster) first->BattleHosts.Add(std::to_string(cluster), "address");
    first->ClanInvites.Add({.InviterName = "Ann"});
    first->LastWinDates.Add(BattleMode::Rating, base::DateTime(2025, 1, 1));
    first->ChallengesInitDesc.Challenges.Add({.Result = ZR_Core::PersonalChallengeResultDesc{.ChallengeID = 3}});
    const auto read = CmdDesc::Get<CmdGetVillageAnswerDesc>();
    for (const auto& village : {first, second}) {
        Read(*read, Serialize(*village));
        EXPECT_TRUE(base::AreEqual(*read, *village));
    }
}

}
}
