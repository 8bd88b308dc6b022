/*
 * Serializes the complete village that a player receives after the login. WriteTo and ReadFrom
 * both pass through WithFields, so one list determines the order and the format of the fields in
 * both directions.
 */
#include "protocol/metagame/VillageData.h"

#include "base/BinaryWriter.h"
#include "base/DescribeWire.h"
#include "base/Errors.h"
#include "logging/Logger.h"

namespace ZR_MultiplayerCore {

// Fields that CmdGetVillageAnswerDesc doesn't declare itself come from VillageSessionDesc and are
// listed here directly. A field added here but not in WithFields isn't transferred.
DESCRIBE(CmdGetVillageAnswerDesc, Base<CmdDesc>, AccountInfo, VillageDesc, PlayerInfo, Invites, Friends, ClanInvites,
         UsedRunescriptCombos, Characters, CharacterLevelUps, PlayerEquipmentItems, PlayerCharactersEquipment,
         PlayerCharactersDefaultEquipment, PlayerCharactersEquipmentItems, Region, Channels, RegionChannel,
         TutorialData, TasksDesc, Statistic, VillageStatistic, BattleQueueCollectTime, News, BattleHosts,
         LobbyPunishmentTime, BattleGroup, Bonuses, PlayerCards, InvitedSocialFriendsCount, PrevLastLogin,
         ChallengesInitDesc, ReplayDescs, GeneralSettings, LastWinDates, OutcomingBattleGroupInvites)

namespace {

/// Like AsJson, but for a list: writes it as one JSON text.
struct JsonListFormat {
    // Writes a single string instead of a count followed by elements.
    template <class V> static void Write(base::BinaryWriter& writer, const V& list) {
        writer.Write(base::ToJson(list, base::CompactJson));
    }
    // Expects exactly the string that Write produces, and fills the list from it.
    template <class V> static void Read(base::BinaryReader& reader, V& list) {
        base::Populate(list, reader.Read<std::string>(), base::CompactJson);
    }
};

/// Calls use(fields...) with all fields in the order in which they are written.
template <class Desc, class F> void WithFields(Desc& d, F use) {
    using namespace base::wire;
    // Both sides of a connection must agree on this order. ClanInvites, BattleHosts and
    // GeneralSettings need a wrapper because they differ from the default format; BattleHosts has
    // a 16-bit count.
    use(d.AccountInfo, d.VillageDesc, d.PlayerInfo, d.Invites, d.Friends, WithFormat<JsonListFormat>(d.ClanInvites),
        d.UsedRunescriptCombos, d.Characters, d.CharacterLevelUps, d.PlayerEquipmentItems, d.PlayerCharactersEquipment,
        d.PlayerCharactersDefaultEquipment, d.PlayerCharactersEquipmentItems, d.Region, d.Channels, d.RegionChannel,
        d.TutorialData, d.TasksDesc, d.Statistic, d.VillageStatistic, d.BattleQueueCollectTime, d.News,
        Count<uint16_t>(d.BattleHosts), d.LobbyPunishmentTime, d.BattleGroup, d.Bonuses, d.PlayerCards,
        d.InvitedSocialFriendsCount, d.PrevLastLogin, d.ChallengesInitDesc, d.ReplayDescs, AsJson(d.GeneralSettings),
        d.LastWinDates, d.OutcomingBattleGroupInvites);
}

}

// Logs a failure with its stack text and rethrows it, so the caller still has to handle it. What
// was written before the failure stays in the writer.
void CmdGetVillageAnswerDesc::WriteTo(base::BinaryWriter& writer) const {
    try {
        WithFields(*this, [&](const auto&... fields) { base::wire::WriteFields(writer, this, fields...); });
    } catch (const base::Exception& error) {
        BX::Core::Logger::LogError(base::TypeName(typeid(error)) + " " + error.Message() + " \n " + error.StackText());
        throw;
    }
}
void CmdGetVillageAnswerDesc::ReadFrom(base::BinaryReader& reader) {
    // The wrappers are temporaries while plain fields are references, so the lambda takes both as
    // forwarding references.
    WithFields(*this,
               [&]<class... F>(F&&... fields) { base::wire::ReadFields(reader, this, std::forward<F>(fields)...); });
}

DESCRIBE_WIRE(CmdSaveVillageDesc, Base<CmdDesc>)

}
