#include "core/utils/DefaultCrypter.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/SteeringCommands.h"

using namespace BX::Network;

namespace {
base::Ref<CmdDesc> Read(const NetMessageRaw& raw) {
    NetMessageFailure failure;
    return NetMessageModule::TryDeserializeNetMessage(raw, failure);
}

base::Ref<NetMessageRaw> Write(const CmdDesc& message) {
    const auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, /*sequenceChannel*/ 0);
    NetMessageFailure failure;
    if (!NetMessageModule::TrySerialize(message, message.SendInfo(), raw->Bytes, failure)) std::abort();
    return raw;
}
/// Movements and positions in these messages are rounded each time they are written.
bool IsRounded(const CmdDesc& message) {
    return dynamic_cast<const ZR_MultiplayerCore::CmdCharacterSynchDesc*>(&message) ||
           dynamic_cast<const ZR_MultiplayerCore::CmdSignificantChangeMoveDesc*>(&message);
}
}

/// Signed messages need a crypter.
extern "C" int LLVMFuzzerInitialize(int*, char***) {
    BX::Core::DefaultCrypter::Install();
    return 0;
}

/// If a message can be read, writing and reading it again must give the same message.
extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    NetMessageRaw::MaxReceivedSize = 1 << 20; // also limits decompression
    const auto raw = NetMessageRaw::Rent(DeliveryMethod::ReliableOrdered, /*sequenceChannel*/ 0);
    raw->Bytes.WriteBytes({data, size});
    const auto message = Read(*raw);
    if (!message) return 0;
    message->ToString("json"); // as the log does

    const auto first = Write(*message);
    const auto again = Read(*first);
    if (!again) std::abort();
    if (!IsRounded(*again) && !std::ranges::equal(Write(*again)->Bytes.Written(), first->Bytes.Written())) std::abort();
    return 0;
}
