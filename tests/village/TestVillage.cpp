/*
 * Builds a complete village inside the test process, with small replacements for the parts that a
 * client and a host implement differently. The constructor creates all controllers, then
 * initialises the session and passes the stored description to them; saving packs the state into
 * such a description again, from which another village can start. Villages that exist at the same
 * time share one environment, which holds their clock and the changes to the balance. It lives as
 * long as one of them does.
 */
#include "village/TestVillage.h"

#include "base/File.h"
#include "base/RecordJson.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "village/buildings/VillageController.h"
#include "village/cards/CardsControllerBase.h"
#include "village/cards/CardsHelper.h"
#include "village/challenges/ChallengeController.h"
#include "village/challenges/ChallengeSessionAdapter.h"
#include "village/session/CommunicationController.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"
#include "village/session/RaidController.h"
#include "village/session/SeasonControllers.h"
#include "village/session/SmileyControllerBase.h"
#include "village/trade/KnorrStoreControllerBase.h"
#include "village/trade/PersonalOffersController.h"

using BX::Core::SingletonManual;
using ZR_Core::Managers::BalanceManager;

TestEnvironment::TestEnvironment() {
    // From here on, code that asks for the time controller gets this object and thereby the manual
    // clock.
    SingletonManual<ITimeController>::SetInstance(this);
    auto& balance = BalanceManager::Instance();
    if (balance.Characters.empty()) balance.Load(ZR_Core::GameSettingsLoader(), "content/balance"); // once per process
}
TestEnvironment::~TestEnvironment() {
    // Undone from the last change to the first. If a price went from 5 to 7 and then to 10, the
    // last action restores 7 and the first one 5; the other order would leave 7.
    while (!m_restoreActions.empty()) {
        m_restoreActions.back()();
        m_restoreActions.pop_back();
    }
    // The singleton must not keep pointing to an object that is about to disappear.
    SingletonManual<ITimeController>::SetInstance(nullptr);
}

static std::shared_ptr<TestEnvironment> GetCurrentEnvironment() {
    // A weak pointer, so that only the villages keep the environment alive. After the last one has
    // gone, the next call creates a new environment, and changes to the balance don't reach the
    // next test.
    static std::weak_ptr<TestEnvironment> s_environment;
    auto environment = s_environment.lock();
    if (!environment) s_environment = environment = std::make_shared<TestEnvironment>();
    return environment;
}

namespace {

// Parts of a village that the client and the host implement in different ways.

struct TestBattlePass : BattlePassControllerBase {
    BattlePassDesc Desc;
    bool IsPremium() const override { return Desc.IsPremium; }
    int32_t BattleVictoryMedalCount() const override { return 1; }
    void AddMedals(int32_t count, MedalsGainReason) override { Desc.Medals += count; }
    void SetPremium() override { Desc.IsPremium = true; }

private:
    LastLevels GetLastLevels() const override { return {}; }
    bool IsRewardTaken(int32_t, bool) const override { return false; }
    // A call that needs the owner fails visibly instead of working with a wrong village.
    const VillageController& Owner() const override { throw base::NotImplementedException("Owner"); }
};

struct TestLeague : LeagueControllerBase {
    explicit TestLeague(VillageSessionBase& session) : Session(session) {}
    VillageSessionBase& Session;
    LeagueDesc Desc;
    int32_t Trophies() const override { return Desc.Trophies; }
    void SetTrophies(int32_t trophies) override {
        // The trophies are kept twice, in the session's player and here, and both must agree. They
        // are set before the event, so that handlers read the new number from either.
        Session.PlayerDesc.LeagueDesc.Trophies = Desc.Trophies = trophies;
        EventTrophiesChanged.SafeInvoke();
    }
    int64_t TotalBattles() const override {
        // Read from the statistics and not stored, so a battle counts as soon as its counters have
        // been added.
        return Session.VillageController->PlayerStatisticDesc.GetStatisticValue(StatisticsActionType::TotalBattles);
    }

private:
    RewardState GetRewardState(int32_t, int32_t) const override { return {}; }
    // Follows the current trophies, so it also falls when they do.
    int32_t MaxSeasonTrophies() const override { return Desc.Trophies; }
};

struct TestSeason : SeasonControllerBase {
    explicit TestSeason(VillageSessionBase& session)
        : BattlePass(base::Make<TestBattlePass>()), League(base::Make<TestLeague>(session)) {
        // The base class and this one refer to the same two objects. The typed references give
        // Init and Pack access to their descriptions.
        BattlePassController = BattlePass;
        LeagueController = League;
    }
    const base::Ref<TestBattlePass> BattlePass;
    const base::Ref<TestLeague> League;
    SeasonDesc Desc;
    void Init(VillageSessionBase& session, const BattlePassDesc& battlePass, const LeagueDesc& league,
              const SeasonDesc& season) override {
        SeasonControllerBase::Init(session, battlePass, league, season);
        BattlePass->Desc = battlePass;
        League->Desc = session.PlayerDesc.LeagueDesc = league;
        Desc = season;
        // A stored season 3 becomes 12, while 15 stays as it is. Pack writes the raised number, so
        // it also ends up in a saved village.
        Desc.Number = std::max(Desc.Number, 12); // so that the heroes of all seasons are available
    }
    int32_t SeasonNumber() const override { return Desc.Number; }
    void SetSeasonNumber(int32_t number) override { Desc.Number = number; }
    void Pack(VillageDesc& desc) const override {
        desc.SeasonDesc = Desc;
        desc.BattlePassDesc = BattlePass->Desc;
        desc.LeagueDesc = League->Desc;
    }
};

struct TestCards : CardsControllerBase {
    /// Cards from rewards get IDs of their own.
    void AddCardToPlayer(int32_t cardSettingID, CardQuality quality, int32_t count) override {
        // Searches the player's and the active cards for the highest ID, but starts at a million.
        // If no card is above that, three new cards get 1000001 to 1000003. An ID that is already
        // in use would mix up two cards.
        int32_t lastID = 1'000'000;
        for (const auto& [id, card] : PlayerCards()) lastID = std::max(lastID, id);
        for (const auto& [id, card] : ActiveCards()) lastID = std::max(lastID, id);
        for (int32_t i = 1; i <= count; ++i)
            CardsControllerBase::AddCardToPlayer(CardsHelper::CreateCard(lastID + i, cardSettingID, quality));
    }
    using CardsControllerBase::AddCardToPlayer;
};

struct TestChallenges : ChallengeController {
    void GetPlaceInSeasonLeaderboardAsync(int32_t, ChallengeSeasonType, const Handler<int32_t>& callback,
                                          base::CancellationToken) override {
        // Answers within the call, so a test needn't wait for a result.
        callback(0); // the player wasn't among the best
    }
};
struct TestChallengeSession : ChallengeSessionAdapter {
    using ChallengeSessionAdapter::ChallengeSessionAdapter;
    // Returns the ID itself, so texts don't depend on a language.
    std::string Translate(const std::string& textID) const override { return textID; }
};

}

TestVillage::TestVillage(const VillageSessionDesc& desc, base::Ref<CardsControllerBase> cards)
    : Environment(GetCurrentEnvironment()) {
    // The member has the same name as its class and hides it here, so the class needs the leading
    // colons. The same goes for the other controllers written this way.
    VillageController = base::Make<::VillageController>(*this);
    VillageController->PersonalOffersController = base::Make<PersonalOffersController>();
    CommunicationController = base::Make<::CommunicationController>();
    RaidController = base::Make<::RaidController>();
    KnorrStoreController = base::Make<KnorrStoreControllerBase>();
    // Without cards from the caller, the village creates the cards of rewards itself.
    KnorrStoreController->CardsController = cards ? std::move(cards) : base::Make<TestCards>();
    KnorrStoreController->KnorrEquipmentController = base::Make<KnorrEquipmentControllerBase>();
    SmileyController = base::Make<SmileyControllerBase>();
    SeasonController = base::Make<TestSeason>(*this);
    InvitedSocialFriendsController = base::Make<InvitedSocialFriendsControllerBase>();
    ChallengeController = base::Make<TestChallenges>();
    m_challengeSessionAdapter = base::Make<TestChallengeSession>(*this);
    // Runs only after all controllers above have been assigned. The description is passed to them
    // afterwards.
    Init();
    InitControllers(desc);
    InitCommunicationController(desc);
    InitFriends(desc);
    PostInitControllers();
}

// Ends the session while `Environment` and the overrides of this class still exist, which wouldn't
// be so in the destructor of the base class. A test may have called DeInit before, so a second
// call has to be harmless.
TestVillage::~TestVillage() { DeInit(); }

VillageSessionDesc TestVillage::LoadStored() {
    VillageSessionDesc desc;
    base::ReadJsonFile(desc.AsRecord(), "content/server/village");
    return desc;
}

VillageSessionDesc TestVillage::Save() const {
    VillageSessionDesc desc;
    Pack(desc);
    return desc;
}

// The clock is common to all villages, so the others see the later time too, but only this one is
// updated. However long the time, there is just one update.
void TestVillage::AdvanceTime(base::TimeSpan time) {
    Environment->Clock.Advance(time);
    Tick();
}
