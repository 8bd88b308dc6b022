/*
 * Checks how messages become bytes and how bytes become messages again. A framed message has two
 * bytes of modes, four bytes of type ID, eight bytes of timestamp if PreserveNewest is set, and
 * then the body, which is deflated if Compress is set; numbers are little-endian. Serialize and
 * Deserialize take a message through NetMessageModule in the two directions, while GetFailure
 * feeds it handmade bytes and returns the reason for their refusal. The BuiltInMessages tests
 * reuse these helpers for messages that adjust or drop what they read.
 */
#include "net/core/NetMessageFraming.h"

#include "base/Describe.h"
#include "base/Hex.h"
#include "base/Wire.h"
#include "net/core/BuiltInMessages.h"
#include "net/core/NetMessagePool.h"

#include <gtest/gtest.h>

namespace BX::Network::test {
namespace {

using base::Bytes;
using Kind = NetMessageFailureKind;
using enum NetMessageSendModes;

// The body is the request ID followed by the text, since the base is written first. The expected
// bytes below depend on this order and on the type ID 9005, which is 0x232D and so appears as
// 2d230000.
struct CmdNoteDesc : CmdRequestDesc<> {
    std::string Text;
    WIRE_RECORD(CmdNoteDesc)
};
DESCRIBE(CmdNoteDesc, Base<CmdRequestDesc<>>, Text)
WIRE(CmdNoteDesc, Base<CmdRequestDesc<>>, Text)
MESSAGE(CmdNoteDesc, 9005)

struct CmdUnwritableDesc : CmdDesc {
    // WriteTo and ReadFrom are defined by hand instead of with WIRE, so that writing throws.
    WIRE_RECORD(CmdUnwritableDesc)
};
DESCRIBE(CmdUnwritableDesc, Base<CmdDesc>)
void CmdUnwritableDesc::WriteTo(base::BinaryWriter&) const { throw base::FormatException("can't be written"); }
void CmdUnwritableDesc::ReadFrom(base::BinaryReader&) {}
MESSAGE(CmdUnwritableDesc, 9006)

const base::DateTime Noon(2026, 1, 31, 12, 0, 0, base::DateTimeKind::Utc);

base::Ref<CmdNoteDesc> MakeNote(std::string text) {
    auto note = CmdDesc::Get<CmdNoteDesc>();
    // The expected bytes contain this ID as 07000000.
    note->SetRequestID(7);
    note->Text = std::move(text);
    return note;
}

base::Ref<NetMessageRaw> Serialize(const CmdDesc& message, const NetMessageSendInfo& info = {}) {
    // The delivery method and the channel belong to the raw message and aren't part of its bytes.
    // ReadsWrittenMessages checks that a message gets them back from there.
    auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableUnordered, 3);
    NetMessageFailure failure;
    EXPECT_TRUE(NetMessageModule::TrySerialize(message, info, raw->Bytes, failure));
    return raw;
}
std::string HexOf(const CmdDesc& message, const NetMessageSendInfo& info = {}) {
    return base::ToHex(Serialize(message, info)->Bytes.Written());
}

template <class M> base::Ref<M> Deserialize(const base::Ref<NetMessageRaw>& raw) {
    // The reason for a failure is dropped here. Tests that need it call GetFailure.
    NetMessageFailure failure;
    return base::As<M>(NetMessageModule::TryDeserializeNetMessage(*raw, failure));
}
NetMessageFailure GetFailure(const Bytes& bytes) {
    const auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, 0);
    raw->Bytes.WriteBytes(bytes);
    NetMessageFailure failure;
    EXPECT_FALSE(NetMessageModule::TryDeserializeNetMessage(*raw, failure));
    return failure;
}

TEST(NetMessageFraming, WritesTheExpectedBytes) {
    EXPECT_EQ(HexOf(*CmdDesc::Get<CmdPingDesc>()), "000001000000");
    EXPECT_EQ(HexOf(*MakeNote("ab")), "00002d230000"
                                      "07000000"
                                      "026162");
    // The header's timestamp holds plain ticks. Its last byte is 08, while the same moment in the
    // body of the next message ends in 48, because there the highest bits also store that the time
    // is UTC.
    EXPECT_EQ(HexOf(*MakeNote(""), NetMessageSendInfo(PreserveNewest, Noon)), "02002d230000"
                                                                              "00609142c060de08"
                                                                              "07000000"
                                                                              "00");
    const auto sync = CmdDesc::Get<CmdSyncGameTimeDesc>();
    sync->HostTime = Noon;
    // 15,000 ticks are 1.5 milliseconds, written as a double: 000000000000f83f.
    sync->HostSlowdown = base::TimeSpan(15'000);
    EXPECT_EQ(HexOf(*sync), "000062000000"
                            "00609142c060de48"
                            "000000000000f83f"
                            "0000000000000000");
}

TEST(NetMessageFraming, ReadsWrittenMessages) {
    // 5,000 equal characters deflate to less than 100 bytes, so the size alone shows whether the
    // body was compressed.
    const std::string text(5000, 'x');
    // Unknown modes, such as 0x8000, are kept.
    for (const auto modes : {None, Compress, PreserveNewest, Compress | PreserveNewest, NetMessageSendModes(0x8000)}) {
        const auto raw = Serialize(*MakeNote(text), NetMessageSendInfo(modes, Noon));
        EXPECT_EQ(raw->Bytes.Size() < 100, (modes & Compress) == Compress);
        const auto read = Deserialize<CmdNoteDesc>(raw);
        EXPECT_EQ(read->Text, text);
        EXPECT_EQ(read->RequestID(), 7);
        EXPECT_EQ(read->DeliveryMethod, DeliveryMethod::ReliableUnordered);
        EXPECT_EQ(read->SequenceChannel, 3);
        EXPECT_EQ(read->SendInfo().Modes, modes);
        // Noon is passed with all modes, but it is written only with PreserveNewest. Otherwise the
        // reader finds no timestamp.
        EXPECT_EQ(read->SendInfo().Timestamp, (modes & PreserveNewest) == None ? std::nullopt : std::optional(Noon));
    }
}

TEST(NetMessageFraming, ReportsWhyBytesAreNotAMessage) {
    // One byte less than the six that modes and type ID need. The next case announces a timestamp
    // but has a single byte of it.
    EXPECT_EQ(GetFailure({0, 0, 1, 0, 0}).Kind, Kind::NotEnoughBytes);
    EXPECT_EQ(GetFailure({2, 0, 1, 0, 0, 0, 0}).Kind, Kind::NotEnoughBytes);
    EXPECT_EQ(GetFailure({2, 0, 1, 0, 0, 0, 255, 255, 255, 255, 255, 255, 255, 255}).Kind, Kind::InvalidTimestamp);
    // 57 + 48 * 256 = 12345, an ID that no message is registered with. The failure still carries
    // it.
    EXPECT_EQ(GetFailure({0, 0, 57, 48, 0, 0}).Kind, Kind::MessageTypeNotKnown);
    EXPECT_EQ(GetFailure({0, 0, 57, 48, 0, 0}).TypeId, 12345);

    // The note's text claims two bytes, but only one follows. The reader's exception is kept
    // inside the failure.
    const NetMessageFailure cut = GetFailure({0, 0, 0x2D, 0x23, 0, 0, 7, 0, 0, 0, 2, 'a'});
    EXPECT_EQ(cut.Kind, Kind::OnRead);
    EXPECT_TRUE(base::ErrorAs<base::EndOfStreamException>(cut.Exception));
    // A ping has no body, so 5 and 6 are two bytes too many. Surplus bytes make the whole message
    // fail.
    const NetMessageFailure longer = GetFailure({0, 0, 1, 0, 0, 0, 5, 6});
    EXPECT_EQ(longer.Kind, Kind::BytesLeft);
    EXPECT_EQ(longer.BytesCount, 2);
    EXPECT_EQ(longer.MessageTypeInfo->ToString(), "CmdPingDesc[1]");
}

TEST(NetMessageFraming, CompressedBodiesGrowToTheLimitOnly) {
    const auto raw = Serialize(*MakeNote(std::string(1 << 20, 'x')), NetMessageSendInfo(Compress));
    // The text alone fills this limit, and the request ID and the text's length come on top, so
    // inflating the body must exceed it. The limit is shared by the whole process and has to be
    // restored, also for the second read, which shows that the same bytes are fine under the
    // previous limit.
    const size_t previousLimit = NetMessageRaw::MaxReceivedSize.exchange(1 << 20);
    EXPECT_EQ(GetFailure(base::ToBytes(raw->Bytes.Written())).Kind, Kind::OnRead);
    NetMessageRaw::MaxReceivedSize = previousLimit;
    EXPECT_TRUE(Deserialize<CmdNoteDesc>(raw));
    EXPECT_EQ(GetFailure({1, 0, 1, 0, 0, 0}).Kind, Kind::OnRead) << "no DEFLATE data at all";
}

TEST(NetMessageFraming, MessagesThatCannotBeWrittenFail) {
    const auto message = CmdDesc::Get<CmdUnwritableDesc>();
    base::BinaryWriter bytes;
    NetMessageFailure failure;
    EXPECT_FALSE(NetMessageModule::TrySerialize(*message, {}, bytes, failure));
    EXPECT_EQ(failure.Kind, Kind::OnWrite);
    EXPECT_EQ(base::ErrorMessage(failure.Exception), "can't be written");
    // Copying reports a failure for such a message as well, instead of letting the exception out.
    EXPECT_FALSE(NetMessageModule::TryCopy(*message, failure));
}

TEST(NetMessageFraming, CopiesAreIndependentMessages) {
    const auto note = MakeNote("ab");
    note->SequenceChannel = 4;
    NetMessageFailure failure;
    const auto copy = base::As<CmdNoteDesc>(NetMessageModule::TryCopy(*note, failure));
    ASSERT_NE(copy, note);
    EXPECT_EQ(copy->Text, "ab");
    EXPECT_EQ(copy->RequestID(), 7);
    // The channel isn't among the written bytes, so copying has to carry it over separately.
    EXPECT_EQ(copy->SequenceChannel, 4);
}

TEST(BuiltInMessages, HostSlowdownIsReadInWholeMilliseconds) {
    // In ticks. A millisecond has 10,000.
    for (const auto& [written, read] : {std::pair(15'000, 20'000), {-15'000, -20'000}, {14'999, 10'000}}) {
        const auto sync = CmdDesc::Get<CmdSyncGameTimeDesc>();
        // 15,000 ticks are 1.5 milliseconds and become 2, while 14,999 become 1. Negative values
        // mirror this. The fraction is still in the bytes; it is the reading that rounds.
        sync->HostSlowdown = base::TimeSpan(written);
        EXPECT_EQ(Deserialize<CmdSyncGameTimeDesc>(Serialize(*sync))->HostSlowdown, base::TimeSpan(read));
    }
    // After the six bytes of the header (98 is the type ID) and eight of HostTime, the slowdown is
    // the double 0x7ff8000000000000, which is NaN. It can't be turned into a time span, so reading
    // fails.
    Bytes notANumber{0, 0, 98, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xf8, 0x7f, 0, 0, 0, 0, 0, 0, 0, 0};
    EXPECT_EQ(GetFailure(notANumber).Kind, Kind::OnRead);
}

TEST(BuiltInMessages, AnUnreadablePayloadIsLeftOut) {
    const auto message = CmdDesc::Get<CmdPayloadDesc>();
    message->Payload = std::string("skald");
    const auto raw = Serialize(*message);
    auto read = Deserialize<CmdPayloadDesc>(raw);
    EXPECT_TRUE(read->IsPayloadValid);
    EXPECT_EQ(std::get<std::string>(read->Payload), "skald");

    // A copy, because the buffer is cleared before the shortened bytes are written back to it.
    const Bytes whole = base::ToBytes(raw->Bytes.Written());
    raw->Bytes.Clear();
    raw->Bytes.WriteBytes({whole.data(), whole.size() - 3});
    read = Deserialize<CmdPayloadDesc>(raw);
    // Unlike the cut note above, this message is still delivered. It has an empty payload, and
    // IsPayloadValid tells the receiver why.
    ASSERT_TRUE(read);
    EXPECT_FALSE(read->IsPayloadValid);
    EXPECT_EQ(read->Payload.index(), 0);
}

}
}
