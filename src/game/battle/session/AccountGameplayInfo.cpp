/*
 * Converts an account's battle data to bytes and back, copies it, and builds its locket. The
 * stream carries descriptions and activation times of glyphs, not the glyphs themselves, so after
 * ReadFrom the locket is empty until InitLocketFromLocketDescs builds it. PopulateSyncData takes
 * the times from a live locket, so it has to run before WriteTo if they are to be sent.
 */
#include "game/battle/session/AccountGameplayInfo.h"

#include "base/DescribeWire.h"
#include "game/effects/Abilities.h"
#include "game/effects/CharacterEffectManager.h"

namespace ZR_Core {

using base::wire::As;
using base::wire::ReadFields;
using base::wire::WriteFields;

DESCRIBE_WIRE(GlyphSyncData, LastActivateTime)
DESCRIBE_WIRE(AnalyticsAccountInfo, SessionNumber, PremiumAccountEndTime, AppVersion, Platform, Cards, Runes, Glyphs,
              Materials, Equipment, MaterialSacks, RuneSacks)

// The member lists are defined once, so that writing and reading always match.
#define PUBLIC_FIELDS                                                                                                  \
    Characters, CharactersEquipment, CharactersDefaultEquipment, CharactersEquippedItems, GlyphsLevel, LocketSyncData, \
        LocketDescs, DrakkarHeadType, DrakarLevel, VIPRingType, Avatar, AccountLevel, DeltaTrophiesWin,                \
        DeltaTrophiesDefeat, BattleGroupID
#define PRIVATE_FIELDS                                                                                                 \
    CurrentResources, RateAllPlayers, IsPremiumAccount, PlayerName, PlayerTrophies, PlayerTotalBattles,                \
        PlayerVIPPoints, As<uint8_t>(InputType), As<uint8_t>(CameraInputType), base::wire::NullAsEmpty(SecretKey),     \
        Metascore, IsDeveloper, BuildingAvailability, Smileys

void AccountGameplayInfo::WriteTo(base::BinaryWriter& writer, bool withPrivateData) const {
    WriteFields(writer, this, PUBLIC_FIELDS);
    writer.Write(CharacterEffectByCards.Count());
    for (const auto& effect : CharacterEffectByCards) CharacterEffectManager::WriteBalanceDesc(writer, *effect);
    WriteFields(writer, this, Challenges);
    // The stream doesn't say whether this part is in it, so ReadFrom needs the same
    // withPrivateData. Otherwise AnalyticsInfo would be read from the wrong position.
    if (withPrivateData) WriteFields(writer, this, PRIVATE_FIELDS);
    AnalyticsInfo.WriteTo(writer);
}

// Starts from a default object because the effects are appended and Locket isn't in the stream.
// Both would otherwise keep old entries.
void AccountGameplayInfo::ReadFrom(base::BinaryReader& reader, bool withPrivateData) {
    *this = {};
    ReadFields(reader, this, PUBLIC_FIELDS);
    for (size_t left = reader.ReadCount(); left > 0; left--)
        CharacterEffectByCards.Add(CharacterEffectManager::ReadBalanceDesc(reader));
    ReadFields(reader, this, Challenges);
    if (withPrivateData)
        ReadFields(reader, this, PRIVATE_FIELDS);
    else
        PlayerTotalBattles = INT32_MIN; // like the other private numbers, although its default is INT64_MIN
    AnalyticsInfo.ReadFrom(reader);
}

// ---- Copying

base::Ref<AccountGameplayInfo> AccountGameplayInfo::Clone() const {
    auto copy = base::Make<AccountGameplayInfo>();
    copy->CopyFrom(*this);
    return copy;
}

/// The copy gets new glyphs that haven't been used yet. It keeps its own device ID and sacks.
void AccountGameplayInfo::CopyFrom(const AccountGameplayInfo& other) {
    // The assignment below replaces AnalyticsInfo too. In a Clone, the values kept are the
    // defaults of the new object.
    const AnalyticsAccountInfo previousInfo = AnalyticsInfo;
    *this = other;
    for (auto& glyph : Locket)
        if (glyph) glyph = base::Make<Glyph>(*glyph);
    AnalyticsInfo.DeviceID = previousInfo.DeviceID;
    AnalyticsInfo.MaterialSacks = previousInfo.MaterialSacks;
    AnalyticsInfo.RuneSacks = previousInfo.RuneSacks;
}

// ---- The locket

void AccountGameplayInfo::InitLocketFromLocketDescs() {
    for (int32_t i = 0; i < LocketDescs.Count(); i++) {
        const GlyphDesc& desc = LocketDescs[i];
        // A BalanceID of -1 marks an empty slot, which is added as null to keep the indices
        // aligned. IDs 5, -1, 8 give glyph, null, glyph, and the last one takes LocketSyncData[2]
        // if that exists.
        const auto glyph = desc.BalanceID == -1 ? nullptr : base::Make<Glyph>(desc, GlyphsLevel);
        if (glyph && i < LocketSyncData.Count()) glyph->ApplySync(LocketSyncData[i]);
        Locket.Add(glyph);
    }
}

AccountGameplayInfo& AccountGameplayInfo::PopulateSyncData(const AccountGameplayInfo& other) {
    LocketSyncData.Clear();
    // An empty slot gets a default entry, so that the indices still match the locket.
    for (const auto& glyph : other.Locket) LocketSyncData.Add(glyph ? glyph->ToSync() : GlyphSyncData());
    return *this;
}

}
