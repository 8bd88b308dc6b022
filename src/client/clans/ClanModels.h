#pragma once

#include "core/events/Event.h"
#include "game/data/metagame/ClanRecords.h"

// The data that the clan screens show. The clan controllers fill these models, and the screens redraw the properties
// whose changes a model announces:
//
//     model.Name = "Wolves";                                              // the controller
//     m_subscriptions.Add(model.PropertyChanged, [this](auto&, std::string_view name) {
//         if (name == "Name") m_label->SetText(model.Name);               // a screen
//     });

namespace ZR_Client {

class NotifyPropertyChanged : public base::Object {
public:
    /// The model, and the name of the property that has changed.
    ActionNative<NotifyPropertyChanged&, std::string_view> PropertyChanged;
    virtual void OnPropertyChanged(std::string_view name) { PropertyChanged.SafeInvoke(*this, name); }

    /// A member that announces when its value changes. Assigning a list or a record always counts as a change.
    template <class T> class Property {
    public:
        Property(NotifyPropertyChanged* model, const char* name, T value = {})
            : m_model(*model), m_name(name), m_value(std::move(value)) {}
        Property(const Property&) = delete;
        Property& operator=(const Property&) = delete;
        Property& operator=(T value) {
            SetField(std::move(value));
            return *this;
        }
        /// Returns false if the value was the same.
        bool SetField(T value) {
            if constexpr (std::is_scalar_v<T> || std::same_as<T, std::string> || std::same_as<T, base::Guid>)
                if (m_value == value) return false;
            m_value = std::move(value);
            m_model.OnPropertyChanged(m_name);
            return true;
        }
        const T& operator*() const noexcept { return m_value; }
        const T* operator->() const noexcept { return &m_value; }
        operator const T&() const noexcept { return m_value; }

    private:
        NotifyPropertyChanged& m_model;
        const char* const m_name;
        T m_value;
    };
};

}

namespace ZR_Client::Clans {

namespace ClanRecords = ZR::MetagameService::Clans;

/// The data that is shown for every clan, including a clan that is being created.
struct ClanMainInfoModel : NotifyPropertyChanged {
    Property<std::string> Name{this, "Name"};
    Property<base::Guid> EmblemGuid{this, "EmblemGuid"}; ///< see ClanEmblems.h
    Property<std::string> WelcomeMessage{this, "WelcomeMessage"};
    Property<ClanRecords::ClanInvitePolicyDto> InvitePolicy{this, "InvitePolicy"};
    Property<int32_t> MinTrophies{this, "MinTrophies"}; ///< that a player needs to join
    Property<std::string> CountryCode{this, "CountryCode"};
};

/// An existing clan.
struct ClanBaseModel : ClanMainInfoModel {
    Property<std::string> NameAtServer{this, "NameAtServer"}; ///< doesn't change while the player edits Name
    Property<BXList<ClanRecords::DetailedClanMemberDto>> Members{this, "Members"};
    Property<int32_t> MemberCount{this, "MemberCount"};
    Property<int32_t> Trophies{this, "Trophies"};
    std::optional<ClanRecords::ClanMemberDto> PlayerClanData; ///< the player's membership, if they are a member
};

/// The player's own clan.
struct CurrentClanModel : ClanBaseModel {
    Property<bool> ClanExist{this, "ClanExist"};
    Property<int32_t> TreasuryCache{this, "TreasuryCache"}; ///< gold
    Property<BXList<ClanRecords::ClanBankTransferDto>> TreasuryLogsData{this, "TreasuryLogsData"};
    // The actions that the player may take.
    Property<bool> CanDistribute{this, "CanDistribute"}; ///< gold from the treasury
    Property<bool> CanEditClan{this, "CanEditClan"};
    Property<bool> CanInviteToClan{this, "CanInviteToClan"};
    Property<bool> CanLeaveClan{this, "CanLeaveClan"};
    Property<bool> CanDestroyClan{this, "CanDestroyClan"};
    bool CanEditName = false;
    bool CanEditEmblem = false;
    int32_t RenameCost = 0;
    ResourceType RenameResourceType{};
    int32_t MinTrophiesMaxCount = 0; ///< the highest MinTrophies that can be chosen
};

/// Another clan that the player is viewing.
struct SomeClanModel : ClanBaseModel {
    int32_t ClanId = 0;
    Property<bool> CanJoinClan{this, "CanJoinClan"};
    Property<bool> CanSendRequest{this, "CanSendRequest"};
};

/// A clan that the player is about to create.
struct ClanCreateModel : ClanMainInfoModel {
    ClanCreateModel() { InvitePolicy = ClanRecords::ClanInvitePolicyDto::Open; }
    int32_t CreateClanCost = 0;
    ResourceType CreateClanResourceType{};
    int32_t ClanId = 0; ///< set when the clan has been created
    int32_t MinTrophiesMaxCount = 0;
};

struct ClanSearchModel : NotifyPropertyChanged {
    Property<std::string> Name{this, "Name"};
    Property<int32_t> MinMembers{this, "MinMembers"};
    Property<int32_t> MaxMembers{this, "MaxMembers"};
    Property<int32_t> MinTrophies{this, "MinTrophies"}; ///< only finds clans that require at least this many
    Property<std::string> CountryCode{this, "CountryCode"};
    Property<std::string> RegionGroup{this, "RegionGroup"};
    Property<bool> OnlyAvailable{this, "OnlyAvailable"};                 ///< those that the player may join
    Property<BXList<ClanRecords::DetailedClanDto>> Clans{this, "Clans"}; ///< the search results
    int32_t MinTrophiesMaxCount = 0;
};

/// A row in the list of members.
struct ClanMemberModel : NotifyPropertyChanged {
    Property<ClanRankType> Rank{this, "Rank"};
    ClanRecords::DetailedClanMemberDto ClanMemberInfo;
    // The actions that the player may take on the member.
    bool CanIncreaseMemberRank = false;
    bool CanDecreaseMemberRank = false;
    bool CanRemovePlayerFromClan = false;
    bool CanTransferClanLeader = false;
    int32_t PositionInClan = 0; ///< in the list, from 1
    bool IsLocalPlayer = false;
};

}

using ZR_Client::NotifyPropertyChanged;
using ZR_Client::Clans::ClanBaseModel;
using ZR_Client::Clans::ClanMainInfoModel;
using ZR_Client::Clans::CurrentClanModel;
namespace ClanRecords = ZR::MetagameService::Clans;
