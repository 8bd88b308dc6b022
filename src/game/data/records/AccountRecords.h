#pragma once

#include "base/DateTime.h"
#include "base/Enum.h"
#include "base/Record.h"
#include "core/utils/IBalanceDesc.h"

#include <string>

// A player's account and related data.

namespace ZR_Core {

/// The first part of the master server's response to a login.
struct AccountDesc {
    int32_t ID = 0;
    std::string Token; // session token; empty if there is none
    base::DateTime Expires;
    base::DateTime CreateDate;
    base::DateTime LastLogin;
    std::string Mail;
    bool Activated = false;
    std::string FacebookID;
    std::string VKID;
    std::string GameCenterID;
    int64_t ZelmoraUserID = 0;  // on Zelmora, a website with games; 0 if there is none
    base::DateTime LoginBanned; // until this time
    bool IsCleared = false;     // the player has deleted the account
    WIRE_RECORD(AccountDesc)

private:
    // Missing values are null in the database.
    template <auto Member> auto Stored() const {
        using T = std::remove_cvref_t<decltype(this->*Member)>;
        return this->*Member == T() ? std::nullopt : std::optional(this->*Member);
    }
    template <auto Member, class T> void Store(std::optional<T> value) {
        this->*Member = std::move(value).value_or(T());
    }
    auto InternalMail() const { return Stored<&AccountDesc::Mail>(); }
    void SetInternalMail(std::optional<std::string> mail) { Store<&AccountDesc::Mail>(std::move(mail)); }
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

/// The server-side data about an account's e-mail address.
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

/// A password reset that waits for confirmation by e-mail.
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

/// The chat region of an account.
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

/// A member of a chat channel, and the last message that the member has seen.
struct ChannelAccountDesc {
    int32_t ChannelID = 0;
    int32_t AccountID = 0;
    int32_t LastMessageID = 0;
    WIRE_RECORD(ChannelAccountDesc)
};

ENUM(RateAccountType, int32_t, Neutral, LikeStrongPlayer, LikeTeamPlayer, LikeSupport, LikeNoReason, Like,
     DislikeWeakBattle = 10, DislikeLeaveBattle, DislikeUnsportingBehaviour, DislikeWithoutExplanation)

/// One player's rating of another after a battle.
struct RateAccountDesc {
    int32_t BattleID = -1;
    int32_t SenderAccountID = -1;
    int32_t ReceiverAccountID = -1;
    RateAccountType Type = RateAccountType::Neutral;
    bool IsViewed = false;
    WIRE_RECORD(RateAccountDesc)
};

/// A country in the servers' data.
struct CountryDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_countries";
    std::string Code;
    std::string IsoCode;    // two letters
    std::string IsoCodeAlt; // three letters
    std::string IsoCountry;
    std::string Country;
    std::string Name;
    double Latitude = 0;
    double Longitude = 0;
    int32_t RegionId = 0;
    std::string RegionGroup;
    RECORD(CountryDesc)
};

/// The country of an IP address, used by servers to locate players.
struct CountryIpDesc : BX::Core::IBalanceDesc {
    static constexpr const char* FileBaseName = "host_ip2country";
    int64_t Ip = 0;
    std::string CountryCode;
    RECORD(CountryIpDesc)
};

/// An offer of premium time for gold.
struct PremiumAccountPurchaseDesc {
    int32_t HoursCount = 0;
    int32_t Cost = 0;
    int32_t ID = 0; // the offer's key in the general settings
    RECORD(PremiumAccountPurchaseDesc)
};

constexpr bool IsBotAccount(int32_t accountID) { return accountID < 10'000; }

}
