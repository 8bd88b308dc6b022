#pragma once

#include "game/data/kinds/Items.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/metagame/BattleResults.h"
#include "game/data/records/SharedRecord.h"
#include "game/data/records/Statistics.h"

// Changes of a village that are decided outside it: by battles, moderators and other services.

namespace ZR_Core {

struct IVillageActionData : SharedRecord {
    virtual VillageActionType Type() const = 0;
    /// Not used: the village host sends all actions to the player.
    virtual bool AutoSendToClient() const = 0;
    virtual void WriteTo(base::BinaryWriter& writer) const = 0;
    virtual void ReadFrom(base::BinaryReader& reader) = 0;
    RECORD(IVillageActionData)
};

enum class SentToClient : uint8_t { OnRequest, Always };

template <VillageActionType ActionType, SentToClient Sent, class Base = IVillageActionData>
struct VillageActionData : Base {
    static constexpr VillageActionType StaticActionType = ActionType;
    VillageActionType Type() const final { return ActionType; }
    bool AutoSendToClient() const final { return Sent == SentToClient::Always; }
};

struct VillageActionBattleData : IVillageActionData {
    int32_t BattleID = 0;
    RECORD(VillageActionBattleData)
};
struct VillageActionBattleEndData
    : VillageActionData<VillageActionType::BattleEnd, SentToClient::OnRequest, VillageActionBattleData> {
    PlayerStatisticDesc::Counters DeltaStatistics; // added to the player's counters
    StatisticsDesc DeltaStatisticsDesc;            // the glyphs used, which are counted separately
    PlayerBattleRewardDesc BattleRewardDesc;
    ZR::MetagameService::BattleResult ReplayInfoDesc; // entry in the player's list of replays
    bool AgainstPlayers = false;
    WIRE_RECORD(VillageActionBattleEndData)
};
struct VillageActionBattleUsedData
    : VillageActionData<VillageActionType::BattleUsed, SentToClient::Always, VillageActionBattleData> {
    BXList<GlyphDesc> UsedGlyphs;
    bool IsEmpty() const { return UsedGlyphs.empty(); }
    WIRE_RECORD(VillageActionBattleUsedData)
};

struct VillageActionChallengeResultsData
    : VillageActionData<VillageActionType::ChallengeResults, SentToClient::OnRequest> {
    BXDictionary<int32_t, int32_t> ChallengeResults; // by challenge
    WIRE_RECORD(VillageActionChallengeResultsData)
};

struct VillageActionBanChatData : VillageActionData<VillageActionType::BanChat, SentToClient::OnRequest> {
    /// The data that a ban uses to recognise the player.
    INNER_FLAGS(Options, int32_t, AccountId = 1, DeviceId = 2, PlayerIp = 4, EngineDeviceId = 8, AdvertisingId = 16)

    base::DateTime BanEndDate;
    Options BanOptions{};
    int32_t GivenByAccountID = 0;
    // These two aren't sent to the client.
    std::string Reason;
    bool Revoked = false;
    WIRE_RECORD(VillageActionBanChatData)
};
struct VillageActionBanLoginData : VillageActionData<VillageActionType::BanLogin, SentToClient::Always> {
    base::DateTime BanEndDate;
    WIRE_RECORD(VillageActionBanLoginData)
};
struct VillageActionKickData : VillageActionData<VillageActionType::Kick, SentToClient::OnRequest> {
    int32_t Reason = 0;
    WIRE_RECORD(VillageActionKickData)
};

struct VillageActionGetProfileData : VillageActionData<VillageActionType::GetProfile, SentToClient::OnRequest> {
    WIRE_RECORD(VillageActionGetProfileData)
};
struct VillageActionConfirmEmailData : VillageActionData<VillageActionType::ConfirmEmail, SentToClient::Always> {
    WIRE_RECORD(VillageActionConfirmEmailData)
};
struct VillageActionSetModeratorData : VillageActionData<VillageActionType::SetModerator, SentToClient::Always> {
    bool IsModerator = false;
    WIRE_RECORD(VillageActionSetModeratorData)
};
struct VillageActionSetDeveloperData : VillageActionData<VillageActionType::SetDeveloper, SentToClient::Always> {
    bool IsDeveloper = false;
    WIRE_RECORD(VillageActionSetDeveloperData)
};
struct VillageActionSetNameData : VillageActionData<VillageActionType::SetName, SentToClient::Always> {
    // Empty members keep the current value.
    std::string Name;
    std::string AvatarUrl;
    WIRE_RECORD(VillageActionSetNameData)
};
struct VillageActionSetBattleTournamentIDData
    : VillageActionData<VillageActionType::SetBattleTournamentID, SentToClient::Always> {
    int32_t ID = 0;
    WIRE_RECORD(VillageActionSetBattleTournamentIDData)
};
struct VillageActionSetChatColorData : VillageActionData<VillageActionType::SetChatColor, SentToClient::Always> {
    std::string Color;
    WIRE_RECORD(VillageActionSetChatColorData)
};
struct VillageActionRenameCharacterData
    : VillageActionData<VillageActionType::RenameCharacter, SentToClient::OnRequest> {
    int32_t Id = 0; // character ID
    std::string Name;
    bool NameOverridden = false;
    WIRE_RECORD(VillageActionRenameCharacterData)
};
struct VillageActionSendResourceData : VillageActionData<VillageActionType::SendResource, SentToClient::Always> {
    int32_t Amount = 0;
    ::ResourceType ResourceType{};
    // These aren't sent to the client.
    ZR_Core::ResourceChangeReason ResourceChangeReason{};
    std::optional<std::string> SourceId;
    std::optional<std::string> SourceDetails;
    WIRE_RECORD(VillageActionSendResourceData)
};

/// Creates an empty object. Throws InvalidOperationException if actions of the type have no data.
base::Ref<IVillageActionData> CreateData(VillageActionType type);

class VillageActionDesc {
public:
    static constexpr const char* VillageActionTableName = "player_data.village_actions";

    VillageActionDesc() = default;
    VillageActionDesc(int32_t accountID, base::Ref<IVillageActionData> data)
        : AccountID(accountID), Data(std::move(data)), m_type(Data->Type()) {}
    VillageActionDesc(int32_t accountID, VillageActionType type) : AccountID(accountID) { SetType(type); }

    int32_t ID = 0;
    int32_t AccountID = 0;
    base::Ref<IVillageActionData> Data; // shared by copies; null while the type isn't set
    bool IsProcessed = false;           // not used
    VillageActionType Type() const { return m_type; }
    /// Changing the type creates new data.
    void SetType(VillageActionType type);
    WIRE_RECORD(VillageActionDesc)

private:
    VillageActionType m_type{};
};

}
