#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Record.h"
#include "core/utils/IBalanceDesc.h"

#include <string>

// A player's account and the small facts that hang off it. Most are rows of the servers' database as well.

namespace ZR_Core {

/// What the master server's answer to a login begins with.
struct AccountDesc {
    int32_t ID = 0;
    std::string Token; // of the session, empty for none
    base::DateTime Expires;
    base::DateTime CreateDate;
    base::DateTime LastLogin;
    std::string Mail;
    bool Activated = false;
    std::string FacebookID;
    std::string VKID;
    std::string GameCenterID;
    int64_t ZelmoraUserID = 0; // 0 for none
    base::DateTime LoginBanned;
    bool IsCleared = false;
    WIRE_RECORD(AccountDesc)

private:
    // In the database, what is missing is null.
    template <auto Id> auto Stored() const {
        using T = std::remove_cvref_t<decltype(this->*Id)>;
        return this->*Id == T() ? std::nullopt : std::optional(this->*Id);
    }
    template <auto Id, class T> void Store(std::optional<T> id) { this->*Id = std::move(id).value_or(T()); }
    auto InternalMail() const { return Stored<&AccountDesc::Mail>(); }
    void SetInternalMail(std::optional<std::string> id) { Store<&AccountDesc::Mail>(std::move(id)); }
    auto InternalFacebookID() const { return Stored<&AccountDesc::FacebookID>(); }
    void SetInternalFacebookID(std::optional<std::string> id) { Store<&AccountDesc::FacebookID>(std::move(id)); }
    auto InternalVKID() const { return Stored<&AccountDesc::VKID>(); }
    void SetInternalVKID(std::optional<std::string> id) { Store<&AccountDesc::VKID>(std::move(id)); }
    auto InternalGameCenterID() const { return Stored<&AccountDesc::GameCenterID>(); }
    void SetInternalGameCenterID(std::optional<std::string> id) { Store<&AccountDesc::GameCenterID>(std::move(id)); }
    auto InternalZelmoraUserID() const { return Stored<&AccountDesc::ZelmoraUserID>(); }
    void SetInternalZelmoraUserID(std::optional<int64_t> id) { Store<&AccountDesc::ZelmoraUserID>(std::move(id)); }
};

struct AccountPasswordDesc {
    int32_t ID = 0;
    std::string PasswordHash;
    std::string Salt;
    int32_t HashIterations = 0;
    WIRE_RECORD(AccountPasswordDesc)
};

/// What servers keep of an account's mail address.
struct AccountEmailDesc {
    int32_t ID = 0;
    std::string Mail;
    std::string ActivationCode;
    bool Activated = false;
    RECORD(AccountEmailDesc)
};

struct AccountResourcesDesc {
    int32_t AccountID = 0;
    int32_t Silver = 0;
    int32_t Gold = 0;
    WIRE_RECORD(AccountResourcesDesc)
};

/// A request that waits for its mail to be confirmed. The password stays in this record: the database gets "".
struct ResetPasswordDesc {
    std::string ID;
    int32_t AccountID = -1;
    base::DateTime Date;
    std::string Mail;
    std::string Name;
    std::string Pass;
    std::string Hash;
    std::string Salt;
    int32_t HashIterationsCount = 0;
    WIRE_RECORD(ResetPasswordDesc)
};

/// Chat region of an account.
struct RegionAccountDesc {
    int32_t RegionID = 0;
    int32_t AccountID = 0;
    WIRE_RECORD(RegionAccountDesc)
};

struct RegionDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_regions";
    int32_t ID = -1;
    std::string Name;
    WIRE_RECORD(RegionDesc)
};

/// Member of a chat channel, and the last message that he has seen.
struct ChannelAccountDesc {
    int32_t ChannelID = 0;
    int32_t AccountID = 0;
    int32_t LastMessageID = 0;
    WIRE_RECORD(ChannelAccountDesc)
};

ENUM(RateAccountType, int32_t, Neutral, LikeStrongPlayer, LikeTeamPlayer, LikeSupport, LikeNoReason, Like,
     DislikeWeakBattle = 10, DislikeLeaveBattle, DislikeUnsportingBehaviour, DislikeWithoutExplanation)

/// What one player thinks of another after a battle.
struct RateAccountDesc {
    int32_t BattleID = -1;
    int32_t SenderAccountID = -1;
    int32_t ReceiverAccountID = -1;
    RateAccountType Type = RateAccountType::Neutral;
    bool IsViewed = false;
    WIRE_RECORD(RateAccountDesc)
};

/// A country, as servers know it.
struct CountryDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_countries";
    std::string Code;
    std::string IsoCode;
    std::string IsoCodeAlt;
    std::string IsoCountry;
    std::string Country;
    std::string Name;
    double Latitude = 0;
    double Longitude = 0;
    int32_t RegionId = 0;
    std::string RegionGroup;
    RECORD(CountryDesc)
};

/// The country of an address, by which servers know where somebody plays.
struct CountryIpDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_ip2country";
    int64_t Ip = 0;
    std::string CountryCode;
    RECORD(CountryIpDesc)
};

/// One offer of premium time for gold. The general settings, which hold the offers by ID, set the ID after reading.
struct PremiumAccountPurchaseDesc {
    int32_t HoursCount = 0;
    int32_t Cost = 0;
    int32_t ID = 0;
    RECORD(PremiumAccountPurchaseDesc)
};

constexpr bool IsBotAccount(int32_t accountID) { return accountID < 10'000; }

}
