#pragma once

#include "game/data/records/VillageActions.h"
#include "net/core/CmdDesc.h"
#include "servers/village/HostSeason.h"
#include "village/challenges/ChallengeSeasons.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"
#include "village/trade/KnorrEquipmentControllerBase.h"

#include <map>

namespace GameServers {

/// How long a client's message may take to arrive. The action is still allowed if it was allowed when the message was
/// sent.
constexpr std::chrono::seconds MaxMessageDelay{10};

/// When the parts of a village that expire are renewed.
struct RenewalTimes {
    base::DateTime Chests, Tasks, Goods, Season;
    base::DateTime Feasts = base::DateTime::MaxValue, Offers = base::DateTime::MaxValue; ///< when the next of them ends
    bool operator==(const RenewalTimes&) const = default;
};

/// Rewards that a player had earned but can't claim any more: the IDs of the bonuses that replace them, by the names of
/// the rewards.
using UnclaimedRewards = std::map<std::string, BXList<int32_t>>;

/// A village before its day ended. Messages that were on their way at that moment refer to this state.
struct VillageBeforeReset {
    base::DateTime End;
    RenewalTimes Before, After; ///< where they differ, something has expired
    VillageSessionDesc Village;
    UnclaimedRewards Unclaimed;

    /// Exchanges everything that has expired with its replacement. A second call reverts that.
    void SwapWith(VillageSessionDesc& village);
};

/// The data that the server stores about a village in addition to what the player sees.
struct HostVillageData {
    BXList<ZR_Core::LeagueRewardDesc> LeagueRewards; ///< for victories; removed when the player claims them
    BXList<ZR_Core::VillageActionDesc> Actions;      ///< happened while the player was away; applied at the next login
    /// Challenge results from before the battles in Actions: clients show players what has changed since.
    BXList<ZR_Core::PersonalChallengeResultDesc> SeenResults;
    base::DateTime Day;                           ///< the day for which offers and raids were chosen
    ZR_Core::ChallengeSeasonType ContestSeason{}; ///< the season that the client considers the current one
    int32_t ContestYear = 0;
    BXDictionary<int32_t, int32_t> ContestLeaders;       ///< the leaders that the player knows, by challenge
    BXList<base::Decimal> InvitedOutside;                ///< invited friends from social networks, without duplicates
    BXList<ZR::MetagameService::RateInfo> Ratings;       ///< by other players
    BXList<ZR::MetagameService::ReceivedMailDesc> Mails; ///< mails that the player may not have received yet
    base::DateTime ChatBanned;                           ///< until when the player is banned from chats
    base::DateTime PunishedUntil; ///< until when the player can't start battles, after spoiling one for others
    base::DateTime LastVictory;   ///< the last victory with a league reward, of which there are only a few per day
    int32_t LastVictories = 0;    ///< the number of such victories on that day
    BXList<int32_t> LastFighters; ///< the fighters of the last battle, teammates first; including bots
    BXList<int32_t> NewBonuses, GoneBonuses;      ///< bonuses of which the client hasn't been notified
    BXList<int32_t> LessonGifts;                  ///< tutorial lessons whose gift was given
    SeasonProgress FormerSeason;                  ///< the season before the current one
    ZR_Core::RaidProgressDesc Raid;               ///< the raid for which heroes have set out
    BXDictionary<int32_t, float> RaidGifts;       ///< the extra valor of these heroes from cards, in percent
    BXList<int32_t> DoneOnJarlsWay;               ///< tasks completed before Jarl's way, the premium pass, ended
    BXDictionary<int32_t, int32_t> ForgingTitles; ///< the player's title points when each smith started, by smith
    /// HostTime::TotalClockSetback when the dates of upgrades and forging were last adjusted to it.
    base::TimeSpan GoneBack;
    RECORD(HostVillageData)

    int32_t VictoriesOn(base::DateTime day) const { return LastVictory.Date() == day.Date() ? LastVictories : 0; }
};

struct HostEquipment final : KnorrEquipmentControllerBase {
    using KnorrEquipmentControllerBase::m_desc; // public here, because the server renews the offers
};

/// A player's village on the server. It has the same rules as the player's own copy, and does what only a server may
/// do: it picks and creates new things, assigns their IDs, and notifies the client.
class HostVillage final : public VillageSessionBase {
public:
    using SeasonRankFunction = std::function<int32_t(ZR_Core::ChallengeSeasonType season, int32_t year)>;
    /// `newId` returns IDs for heroes, items and cards. They are unique across all players.
    HostVillage(const VillageSessionDesc& desc, HostVillageData data, std::function<int32_t()> newId,
                SeasonRankFunction seasonRank);
    ~HostVillage() override;

    HostVillageData ServerData;
    int64_t LastTransaction = 0;   ///< the last transaction that involved this village: see Store
    base::TimeSpan LastSaveTime{}; ///< when it was last saved
    base::TimeSpan LastMailTime{}; ///< when the player was last sent a mail
    const base::Ref<HostSeason> Season = base::Make<HostSeason>(*this, ServerData.FormerSeason);
    const base::Ref<HostEquipment> Equipment = base::Make<HostEquipment>(); ///< the trader's equipment for this player
    const std::function<int32_t()> NewId;
    /// The challenge season that the village's tasks consider the current one.
    ChallengeSeasonDesc CurrentChallengeSeason = ChallengeSeasonUtils::GetCurrentSeason(GameTime());

    /// Sends a message to the player's client. May be empty.
    std::function<void(base::Ref<BX::Network::CmdDesc>)> Client;
    template <class M, class F> void Send(F fill) const {
        if (!Client) return;
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        Client(std::move(message));
    }

    /// Advances the village to the current time, and does everything that is due.
    void Tick() override;
    VillageSessionDesc Packed() const;
    RenewalTimes GetRenewalTimes() const;
    /// Returns whether a tick would do something that players are waiting for. Everything else that depends on time may
    /// come a minute later.
    bool HasDueChanges() const;

    struct NewHero {
        CharacterType Type;
        int32_t Level = 1;
        std::string Name = {};
        bool OnDrakkar = false;
        int32_t TrialShare = 0; ///< the promotion that lends the hero to the player; 0 if the hero isn't on trial
        /// A hero whose valor and skills are copied; if null, Level sets the valor.
        const ZR_Core::CharacterDesc* CopiedHero = nullptr;
        const ZR_Core::TrialCharacterSettingsDesc* TrialSettings = nullptr; ///< for the equipment of a trial hero
    };
    /// Adds a hero with its default equipment.
    CharacterInfoDesc AddHero(const NewHero& hero);
    /// Calls AddHero for each of them, and notifies the client.
    void AddHeroes(const BXList<NewHero>& heroes);
    /// Removes heroes with their equipment, and notifies the client.
    void RemoveHeroes(const BXList<int32_t>& heroes);
    /// Adds a new item to the inventory. With `usesReservedSlot`, it uses a slot that was reserved for it.
    EquipmentItemDesc AddItem(EquipmentItemDesc item, bool usesReservedSlot);

    // ---- Rewards that were earned but not claimed in time: HostVillageEarnings.cpp

    /// The rewards that expired in the current tick or, while a message from the previous day is handled, at that day's
    /// end.
    UnclaimedRewards Unclaimed;
    void ConvertToBonuses(const std::string& name, const BXList<RewardDesc>& rewards,
                          ReasonType reason = ReasonType::Reward);
    /// Called when the player claims the reward after all. If it has only just expired, removes the bonuses that have
    /// replaced it. Throws if the player has already accepted those.
    void RemoveBonuses(const std::string& name);
    /// Returns the bonuses that the client hasn't been notified of, and clears the list.
    BXList<BonusTransmitterDesc> PopNewBonuses();
    static std::string NameOf(const VidezevudChest& chest);
    static std::string NameOf(const Tasks::Task& task);

    void SendChests(); ///< also sends the new bonuses
    void SendStoreCards() const;
    void SendRaids() const;
    /// Sends the changed statistics. Must be called after all other messages are sent: the client calculates its own
    /// statistics from them, and these values replace the result.
    void SendStatistics();

    /// Claims the reward of a challenge that ended while the player was away.
    void TakeReward(ZR_Core::PersonalChallengeResultDesc& result) const;

    /// Claims the gift of the current tutorial lesson, such as good dice or an item that is finished immediately. Each
    /// lesson has one, but not when it is repeated. Returns false if no lesson is running or its gift was already
    /// given.
    bool ClaimLessonGift();
    void PlayTutorialPackage(int32_t packageID) override;
    void FinishTutorialScreen(bool saveProgress) override;

    /// Applies the result of a battle, or another change from outside the village.
    void ApplyAction(const VillageActionDesc& action);

protected:
    void ClampFutureDates(base::DateTime now) override;

private:
    void SubscribeToTasks();
    void SubscribeToItems();
    void SubscribeToOffers();
    void SubscribeToUnclaimedRewards();
    void NotifySagaComplete(int32_t episode) const;
    void KeepSeasonRewards();
    int32_t Grant(const RewardDesc& reward, ReasonType reason, const std::string& name);

    bool m_isGrantingRaidLessonReward = false;
    int32_t m_sentLeague = 0; // the league whose chests the client knows
    BXDictionary<VillageStatisticsActionType, int64_t> m_changedStatistics;
    Subscriptions m_subscriptions;
};

/// Renews what has expired: the trader's goods, offers and raids. The rules are in Renewals.cpp.
void Renew(HostVillage& village);

// ---- Renewals that players can bring forward

BXList<StoreCard> NewStoreCards();
KnorrEquipmentDesc NewEquipment(const HostVillage& village, KnorrEquipmentDesc last);
/// Returns the trader's equipment with prices, as clients see it.
KnorrStoreSectionDesc<EquipmentItemDesc> EquipmentForSale(const KnorrEquipmentDesc& equipment);
/// Makes the adverts that are due available again.
void RenewAdverts(HostVillage& village);

// ---- Raids

/// Picks the villages that the heroes who stay ashore can raid today.
ZR_Core::RaidProgressListDesc NewRaids(const HostVillage& village);
/// Called when a battle begins: the heroes who stay ashore set out for the village that the player has chosen. They
/// find it as it is now, even if a new day begins before the battle ends.
void BeginRaid(HostVillage& village);
/// Simulates the raid of the heroes who stay ashore on the chosen village. The player gets the outcome with the result
/// of their own battle.
ZR_Core::RaidRewardDesc FightRaid(HostVillage& village);

}
