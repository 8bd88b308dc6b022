/*
 * Creates queue entries with their own IDs and converts them to and from binary form, leaving out
 * the personal part of hidden players.
 */
#include "game/battle/queue/QueueClient.h"

#include "base/DescribeWire.h"

#include <atomic>

namespace ZR_Core {

QueueClient::QueueClient(ZR_Core::PlayerDesc playerDesc, int32_t metascore, int32_t connectionID, bool isBot)
    : UniqueID(GetNextQueueClientID()), IsBot(isBot), ConnectionID(connectionID), PlayerDesc(std::move(playerDesc)),
      Metascore(metascore) {}

uint32_t QueueClient::GetNextQueueClientID() {
    // The atomic increment gives concurrent callers different numbers.
    static std::atomic<uint32_t> next = 1;
    return next++;
}

// Players without a description are hidden: their metascore and trophies aren't sent either.
DESCRIBE(QueueClient, UniqueID, IsBot, ConnectionID, PlayerDesc, Metascore, DeltaTrophiesWin, DeltaTrophiesDefeat)
void QueueClient::WriteTo(base::BinaryWriter& writer) const {
    base::wire::WriteFields(writer, this, UniqueID, IsBot, ConnectionID);
    // Tells the reader whether more fields follow, so it has to precede them.
    writer.Write(IsHidden());
    if (PlayerDesc)
        base::wire::WriteFields(writer, this, Metascore, *PlayerDesc, DeltaTrophiesWin, DeltaTrophiesDefeat);
}
void QueueClient::ReadFrom(base::BinaryReader& reader) {
    base::wire::ReadFields(reader, this, UniqueID, IsBot, ConnectionID);
    PlayerDesc.reset();
    // A hidden player's record ends after the flag. Resetting first keeps a reused object from
    // showing the values of a previous client.
    Metascore = DeltaTrophiesWin = DeltaTrophiesDefeat = -1;
    if (reader.Read<bool>()) return;
    base::wire::ReadFields(reader, this, Metascore, PlayerDesc.emplace(), DeltaTrophiesWin, DeltaTrophiesDefeat);
}

}
