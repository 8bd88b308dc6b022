/*
 * Describes the data of village actions and sends actions as a type number followed by data of the
 * matching class. CreateData turns a type into an empty object, SetType keeps the type and the
 * object in step, and ReadFrom uses both before it fills the object. The type therefore has to
 * come before the data on the wire.
 */
#include "game/data/records/VillageActions.h"

#include "base/DescribeWire.h"
#include "base/Errors.h"

namespace ZR_Core {

DESCRIBE(IVillageActionData)
DESCRIBE(VillageActionBattleData, BattleID)
DESCRIBE(VillageActionBattleEndData, Base<VillageActionBattleData>, DeltaStatistics, DeltaStatisticsDesc,
         BattleRewardDesc, ReplayInfoDesc, AgainstPlayers)
WIRE_JSON(VillageActionBattleEndData)
DESCRIBE(VillageActionBattleUsedData, Base<VillageActionBattleData>, UsedGlyphs)
WIRE_JSON(VillageActionBattleUsedData)

DESCRIBE_WIRE(VillageActionChallengeResultsData, ChallengeResults)
DESCRIBE(VillageActionBanChatData, BanEndDate, BanOptions, GivenByAccountID, Reason, Revoked)
WIRE(VillageActionBanChatData, BanEndDate, BanOptions, GivenByAccountID)
DESCRIBE_WIRE(VillageActionBanLoginData, BanEndDate)
DESCRIBE_WIRE(VillageActionKickData, Reason)
DESCRIBE_WIRE(VillageActionGetProfileData)
DESCRIBE_WIRE(VillageActionConfirmEmailData)
DESCRIBE_WIRE(VillageActionSetModeratorData, IsModerator)
DESCRIBE_WIRE(VillageActionSetDeveloperData, IsDeveloper)
DESCRIBE_WIRE(VillageActionSetNameData, Name, AvatarUrl)
DESCRIBE_WIRE(VillageActionSetBattleTournamentIDData, ID)
DESCRIBE_WIRE(VillageActionSetChatColorData, Color)
DESCRIBE_WIRE(VillageActionRenameCharacterData, Id, Name, NameOverridden)
DESCRIBE(VillageActionSendResourceData, Amount, ResourceType, ResourceChangeReason, SourceId, SourceDetails)
WIRE(VillageActionSendResourceData, Amount, ResourceType)

namespace {

// Compares the type with the StaticActionType of each class in Data and creates the one that
// matches, or returns null. The null pointers only carry the class to the lambda and are never
// dereferenced. For Kick, only the comparison with VillageActionKickData succeeds.
template <class... Data> base::Ref<IVillageActionData> CreateOneOf(VillageActionType type) {
    base::Ref<IVillageActionData> data;
    const auto createIfOfType = [&]<class Candidate>(Candidate*) {
        if (type == Candidate::StaticActionType) data = base::Make<Candidate>();
    };
    (createIfOfType(static_cast<Data*>(nullptr)), ...);
    return data;
}

}

base::Ref<IVillageActionData> CreateData(VillageActionType type) {
    // A new class of action data has to be added to this list, or setting its type throws.
    auto data =
        CreateOneOf<VillageActionBattleEndData, VillageActionChallengeResultsData, VillageActionBattleUsedData,
                    VillageActionBanChatData, VillageActionGetProfileData, VillageActionKickData,
                    VillageActionConfirmEmailData, VillageActionBanLoginData, VillageActionSetModeratorData,
                    VillageActionSetNameData, VillageActionSetDeveloperData, VillageActionSetBattleTournamentIDData,
                    VillageActionSetChatColorData, VillageActionRenameCharacterData, VillageActionSendResourceData>(
            type);
    if (!data) throw base::InvalidOperationException("Invalid type: " + base::EnumText(type));
    return data;
}

void VillageActionDesc::SetType(VillageActionType type) {
    if (type == m_type) return;
    // If CreateData throws, neither Data nor m_type has changed. The zero type stands for an
    // action that isn't set yet and has null data.
    Data = type == VillageActionType{} ? nullptr : CreateData(type);
    m_type = type;
}

DESCRIBE(VillageActionDesc, ID, AccountID, PROPERTY(Type), Data, IsProcessed)

void VillageActionDesc::WriteTo(base::BinaryWriter& writer) const {
    // ReadFrom reads the same fields in the same order, so the two methods must change together.
    writer.Write(ID);
    writer.Write(AccountID);
    writer.Write(static_cast<int32_t>(m_type));
    // Data must not be null here, and its class must fit m_type, because the receiver chooses the
    // class from the number just written.
    Data->WriteTo(writer);
    writer.Write(IsProcessed);
}
void VillageActionDesc::ReadFrom(base::BinaryReader& reader) {
    ID = reader.Read<int32_t>();
    AccountID = reader.Read<int32_t>();
    // If the type is the same as before, Data stays the same object, and the reading below also
    // changes it for copies of this action that share it.
    SetType(static_cast<VillageActionType>(reader.Read<int32_t>()));
    // SetType does nothing for an unchanged type, so Data can still be null at this point.
    if (!Data) Data = CreateData(m_type); // throws if the sender hasn't set a type
    Data->ReadFrom(reader);
    IsProcessed = reader.Read<bool>();
}

}
