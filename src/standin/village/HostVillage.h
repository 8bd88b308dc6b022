#pragma once

#include "game/data/records/VillageActions.h"
#include "net/core/CmdDesc.h"
#include "standin/village/HostSeason.h"
#include "village/contests/ChallengeSeasons.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"
#include "village/session/VillageSessionDesc.h"
#include "village/trade/KnorrEquipmentControllerBase.h"

#include <map>

namespace StandIn {

/// How long a word of a client may be on its way. What was right when he said it, still is.
constexpr std::chrono::seconds LongestWay{10};

/// When a player gets something new in place of what he has.
struct DayEnds {
    base::DateTime Chests, Tasks, Goods, Season;
    base::DateTime Feasts = base::DateTime::MaxValue, Offers = base::DateTime::MaxValue; ///< the next of them that ends
    bool operator==(const DayEnds&) const = default;
};

/// Rewards that a player had earned, and could no longer take himself: the numbers of the bonuses that wait for him in
/// their place, by their names.
using LeftRewards = std::map<std::string, BXList<int32_t>>;

/// A village as it was before its day ended. A word that was on its way at that moment is about this one.
struct LastDay {
    base::DateTime End;
    DayEnds Before, After; ///< where they differ, something has ended
    VillageSessionDesc Village;
    LeftRewards Left;

    /// Exchanges what has ended for what came after it, or that back.
    void SwapWith(VillageSessionDesc& village);
};

/// What a host remembers of a village beside what its player is told.
struct HostNotes {
    BXList<ZR_Core::LeagueRewardDesc> LeagueRewards; ///< of battles that he has won, until he takes them
    BXList<ZR_Core::VillageActionDesc> Actions;      ///< that he is to hear of when he comes
    /// In contests, from before the battles among Actions: clients tell players what has changed since.
    BXList<ZR_Core::PersonalChallengeResultDesc> SeenResults;
    base::DateTime Day;                           ///< for which offers and raids were chosen
    ZR_Core::ChallengeSeasonType ContestSeason{}; ///< the one that runs, as far as his client knows
    int32_t ContestYear = 0;
    BXDictionary<int32_t, int32_t> ContestLeaders;       ///< in those that he has joined, as far as he knows
    BXList<base::Decimal> InvitedOutside;                ///< friends from social networks, each once
    BXList<ZR::MetagameService::RateInfo> Ratings;       ///< what others think of him
    BXList<ZR::MetagameService::ReceivedMailDesc> Mails; ///< that he may not have got yet
    base::DateTime ChatBanned;                           ///< until then
    base::DateTime PunishedUntil;                        ///< he has spoilt a battle, and can't ask for another one
    base::DateTime LastVictory;                          ///< with a reward of his league, which pays some a day
    int32_t LastVictories = 0;                           ///< of those, on that day
    BXList<int32_t> LastFighters;                        ///< of his last battle, his comrades first; bots too
    BXList<int32_t> NewBonuses, GoneBonuses;             ///< that his client hasn't heard of
    BXList<int32_t> LessonGifts;                         ///< lessons of the tutorial that have given theirs
    SeasonProgress FormerSeason;                         ///< the one before the present one
    ZR_Core::RaidProgressDesc Raid;                      ///< for which heroes have set out
    BXList<int32_t> DoneOnJarlsWay;                      ///< tasks that he finished before it ended
    BXDictionary<int32_t, int32_t> ForgingTitles;        ///< his points for titles when each smith began
    base::TimeSpan GoneBack;                             ///< HostTime::GoneBack, as far as its works have followed
    RECORD(HostNotes)

    int32_t VictoriesOn(base::DateTime day) const { return LastVictory.Date() == day.Date() ? LastVictories : 0; }
};

struct HostEquipment final : KnorrEquipmentControllerBase {
    using KnorrEquipmentControllerBase::m_desc;
};

/// The village of a player at its host: it goes by the same rules as his own copy, and does what only a host may. It
/// draws, makes and numbers what is new, and tells his client of it.
class HostVillage final : public VillageSessionBase {
public:
    using PlaceInContests = std::function<int32_t(ZR_Core::ChallengeSeasonType season, int32_t year)>;
    /// Numbers are for heroes, items and cards: no two of them have the same, whosever they are.
    HostVillage(const VillageSessionDesc& desc, HostNotes notes, std::function<int32_t()> newId, PlaceInContests place);
    ~HostVillage() override;

    HostNotes Notes;
    int64_t LastTurn = 0;      ///< of the store, that had to do with it
    base::TimeSpan LastKept{}; ///< when it was written
    base::TimeSpan LastMail{}; ///< when he was sent one
    const base::Ref<HostSeason> Season = base::Make<HostSeason>(*this, Notes.FormerSeason);
    const base::Ref<HostEquipment> Equipment = base::Make<HostEquipment>(); ///< that the trader has for him
    const std::function<int32_t()> NewId;
    /// The season of contests that its tasks know as the present one.
    ChallengeSeasonDesc ContestSeason = ChallengeSeasonUtils::GetCurrentSeason(GameTime());

    /// Takes what is for the client of the player. None when he isn't here.
    std::function<void(base::Ref<BX::Network::CmdDesc>)> Client;
    template <class M, class F> void Tell(F fill) const {
        if (!Client) return;
        auto message = BX::Network::CmdDesc::Get<M>();
        fill(*message);
        Client(std::move(message));
    }

    /// Lets the village's time go on, and does all that is due by now.
    void Tick() override;
    VillageSessionDesc Packed() const;
    DayEnds Ends() const;
    /// Whether a tick would bring what players wait for. All else that comes with time may come a minute later.
    bool IsSomethingDue() const;

    struct NewHero {
        CharacterType Type;
        int32_t Level = 1;
        std::string Name = {};
        bool OnDrakkar = false;
        int32_t TrialShare = 0;
        const ZR_Core::CharacterDesc* Peer = nullptr; ///< who has learned as much; none: he begins at that level
        const ZR_Core::TrialCharacterSettingsDesc* Visitor = nullptr; ///< what a hero who only visits wears
    };
    /// Adds a hero who wears what is usual for him.
    CharacterInfoDesc AddHero(const NewHero& hero);
    /// The client is told of heroes whom nobody has hired.
    void GiveHeroes(const BXList<NewHero>& heroes);
    /// Takes heroes away, and what they wear.
    void TakeHeroes(const BXList<int32_t>& heroes);
    /// A new item in the store. `isPlaceKept` as InventoryEquip has it.
    EquipmentItemDesc AddItem(EquipmentItemDesc item, bool isPlaceKept);

    // ---- What he has earned, and not taken in its time: Earned.cpp

    LeftRewards Left; ///< by this tick, or for who still speaks of the last day, by its end
    void Leave(const std::string& name, const BXList<RewardDesc>& rewards, ReasonType reason = ReasonType::Reward);
    /// He takes it himself. Where its time has just ended, nothing waits for him any more. Throws when he has had that.
    void TakeBack(const std::string& name);
    /// What his client is to hear of.
    BXList<BonusTransmitterDesc> TakeNewBonuses();
    static std::string NameOf(const VidezevudChest& chest);
    static std::string NameOf(const Tasks::Task& task);

    void TellChests(); ///< and what has been left to him
    void TellStoreCards() const;
    void TellRaids() const;
    /// After all else: his client counts too when it hears an answer, and this holds.
    void TellCounts();

    /// Takes the reward of a challenge that ended while the player was away.
    void TakeReward(ZR_Core::PersonalChallengeResultDesc& result) const;

    /// What a lesson gives beside its rewards, such as good dice, or an item that is done at once: each one thing, and
    /// nothing when it is played again. False when none plays, or it has given it already.
    bool TakeLessonGift();
    void PlayTutorialPackage(int32_t packageID) override;
    void FinishTutorialScreen(bool saveProgress) override;

    /// What a battle has brought him, or somebody has decided for him.
    void Book(const VillageActionDesc& action);

protected:
    void BringDatesBack(base::DateTime now) override;

private:
    void FollowTasks();
    void FollowItems();
    void FollowOffers();
    void FollowEarned();
    void TellSaga(int32_t episode) const;
    void LeaveSeason();
    int32_t Grant(const RewardDesc& reward, ReasonType reason, const std::string& name);

    bool m_isLessonOfRaidsPaying = false;
    int32_t m_toldLeague = 0; // for which he knows the chests
    BXDictionary<VillageStatisticsActionType, int64_t> m_newCounts;
    Subscriptions m_subscriptions;
};

/// What runs out is renewed: the goods of the trader, offers, raids. Each has its rule in Renewals.cpp.
void Renew(HostVillage& village);

// ---- Rules that players can hasten

BXList<StoreCard> NewStoreCards();
KnorrEquipmentDesc NewEquipment(const HostVillage& village, KnorrEquipmentDesc last);
/// The trader's equipment as clients are shown it, with prices.
KnorrStoreSectionDesc<EquipmentItemDesc> EquipmentForSale(const KnorrEquipmentDesc& equipment);
/// The villages that those who stay ashore may raid, today.
ZR_Core::RaidProgressListDesc NewRaids(const HostVillage& village);
/// A battle begins, and heroes who stay ashore set out for the village that the player has chosen. They find it as it
/// is now, also when another day has begun.
void BeginRaid(HostVillage& village);
/// Heroes who stay ashore raid the village that the player has chosen. Nobody sees it: he hears how it went with the
/// result of his own battle.
ZR_Core::RaidRewardDesc FightRaid(HostVillage& village);
/// Gives back those adverts that are due.
void RenewAdverts(HostVillage& village);

}
