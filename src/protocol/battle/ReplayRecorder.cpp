/*
 * Collects a battle's messages for a replay and converts replays to and from compressed files.
 * Both recording and loading pass each message through WithoutSecrets, which removes the player's
 * key from the host's answer to a connection.
 */
#include "protocol/battle/ReplayRecorder.h"

#include "base/BinaryReader.h"
#include "base/Deflate.h"
#include "net/core/NetMessageFraming.h"
#include "protocol/battle/ConnectAnswer.h"

namespace ZR_MultiplayerCore {

namespace NetMessageModule = BX::Network::NetMessageModule;

namespace {

// Reads only the start of a framed message: two bytes of send modes, then four bytes with the
// type. This avoids deserializing every message just to find the one with the key.
int32_t TypeIdOf(base::ByteView message) {
    base::BinaryReader reader(message);
    reader.Read<uint16_t>(); // the send modes
    return reader.Read<int32_t>();
}

base::Bytes WithoutSecrets(base::ByteView message) {
    // All other messages are kept byte for byte. Only the answer is read, changed and written
    // again, with its own send modes.
    if (TypeIdOf(message) != NetMessageModule::GetNetMessageTypeInfo<CmdConnectAnswerDesc>().TypeId)
        return base::ToBytes(message);
    const auto answer = NetMessageModule::TryDeserializeNetMessage(message);
    base::BinaryWriter bytes;
    BX::Network::NetMessageFailure failure;
    if (answer) static_cast<CmdConnectAnswerDesc&>(*answer).LocalAccountGameplayInfo.SecretKey.reset();
    // Throws instead of returning the original bytes, which would still contain the key.
    if (!answer || !NetMessageModule::TrySerialize(*answer, answer->SendInfo(), bytes, failure))
        throw base::InvalidOperationException("Failed to record the battle host's answer.");
    return base::ToBytes(bytes.Written());
}

}

void ReplayRecorder::Record(float battleTime, base::ByteView message) {
    Replay.CmdDescs.Add({battleTime, WithoutSecrets(message)});
}

}

namespace ZR_Core {

base::Bytes ReplayUtils::SerializeReplay(const ReplayData& replay) {
    base::BinaryWriter writer;
    replay.WriteTo(writer);
    return base::Deflate(writer.Written());
}

ReplayData ReplayUtils::DeserializeReplay(base::ByteView file) {
    // A battle of four minutes has 24,000 messages with 0.8 MB. The limit protects against files from unknown sources.
    constexpr size_t MaxReplaySize = 32 << 20;
    constexpr int32_t MaxMessages = 500'000;
    // Inflating stops at the limit of 32 MB, so a small file can't expand without bound. The
    // number of messages is checked separately once they are read.
    const base::Bytes data = base::Inflate(file, MaxReplaySize);
    base::BinaryReader reader(data);
    ReplayData replay;
    replay.ReadFrom(reader);
    if (replay.CmdDescs.Count() > MaxMessages) throw base::FormatException("The replay has too many messages.");
    // Valid indexes run from 0 to the count minus 1, so an empty replay is always rejected.
    if (replay.StartGameCmdIndex < 0 || replay.StartGameCmdIndex >= replay.CmdDescs.Count())
        throw base::FormatException("The replay has no message that starts the game.");
    // Old replays still contain the player's key.
    for (ReplayCmdDesc& message : replay.CmdDescs) try {
            // The old bytes are replaced only if the call returns. After an exception they remain
            // as they were, and the loop goes on.
            message.DescData = ZR_MultiplayerCore::WithoutSecrets(message.DescData);
        } catch (const base::Exception&) {
            // Unreadable messages are kept. Playing the replay fails when their turn comes.
        }
    return replay;
}

}
