#include "async/TaskCompletionSource.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/AtHome.h"
#include "client/village/PlayersVillage.h"
#include "protocol/login/Handshakes.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "ui/touch/Control.h"
#include "village/TestBattle.h"

#include <iostream>

namespace {

using BX::Core::Engine::UILegacy::Control;
using BX::Network::HandleNetMessage;
using BX::Network::NetMessageHandleResult;
using Duskel::Async::Task;
using Duskel::Async::TaskCompletionSource;

/// The host hears of everything in its order, but up to three seconds late. Pings come at once, since clocks go by
/// them.
class SlowLine {
public:
    explicit SlowLine(const base::ManualClock& clock) : m_clock(clock) {}

    Task<NetMessageHandleResult> Pass(base::Ref<BX::Network::CmdDesc> message, HandleNetMessage next,
                                      base::TimeSpan delay) {
        m_lastArrival = std::max(m_lastArrival, m_clock.Elapsed() + delay);
        m_waiting.push_back({m_lastArrival, {}});
        return Later(m_waiting.back().Arrived.Task(), std::move(message), std::move(next));
    }
    bool IsEmpty() const { return m_waiting.empty(); }
    void Tick() {
        for (; !m_waiting.empty() && m_waiting.front().Arrival <= m_clock.Elapsed(); m_waiting.pop_front())
            m_waiting.front().Arrived.TrySetResult();
    }

private:
    struct Word {
        base::TimeSpan Arrival;
        TaskCompletionSource<> Arrived;
    };
    static Task<NetMessageHandleResult> Later(Task<> arrival, base::Ref<BX::Network::CmdDesc> message,
                                              HandleNetMessage next) {
        co_await arrival;
        co_return co_await next(std::move(message));
    }

    const base::ManualClock& m_clock;
    base::TimeSpan m_lastArrival;
    std::deque<Word> m_waiting;
};

/// Somebody who presses whatever he sees, before it has come and after it has gone.
struct QuickHandsTest : AtHome {
    static constexpr double Frame = 1.0 / 60;

    explicit QuickHandsTest(bool hasPeople = false)
        : AtHome(14, {.Content = "content",
                      .HasPeople = hasPeople,
                      .Sites = {{"/", [this](const base::HttpRequest& request) { return AnswerWeb(request); }}}}) {
        Begin();
        Come();
        Servers->Village->Connection->UseMiddleware([this, end = m_end.Token()](const auto& message, const auto& next) {
            const std::string name(message->TypeInfo().Name());
            if (name == "PingRequest" || end.IsCancellationRequested()) return next(message);
            Words.insert(name);
            return m_line.Pass(message, next, base::TimeSpan::FromSeconds(OneOf(4) ? 0 : OneOf(30) / 10.0));
        });
        m_subscriptions.Add(Servers->Village->Connection->EventMessageSent,
                            [this](const auto&, const auto& message, const auto&) {
                                if (const auto kick = base::As<ZR_MultiplayerCore::CmdDisconnectDesc>(message))
                                    Goodbye = kick->DeveloperInfo;
                            });
        m_isWebRefusing = true;
    }
    ~QuickHandsTest() override { m_end.Cancel(); }
    using AtHome::Step;
    void Step(double seconds) override {
        m_line.Tick();
        AtHome::Step(seconds);
        if (engine::Application::IsQuitting()) throw base::Exception("The game has ended.");
        if (!Errors.empty()) throw base::Exception(Errors.front());
        if (!Goodbye.empty()) throw base::Exception("The host has thrown him out: " + Goodbye);
    }
    void Frames(int count) {
        while (count-- > 0) Step(Frame);
    }

    int OneOf(int count) { return int(m_random() % uint32_t(count)); }
    template <class T> const T& Any(const std::vector<T>& things) { return things[OneOf(int(things.size()))]; }

    // ---- What happens to him

    /// It is shown as soon as he has time for it, and brings more than he needs.
    void BringBattle() {
        TestBattle battle(OneOf(2));
        battle.Reward().BattleReward = {.Silver = 60'000, .Gold = 400, .Trophies = 60, .BattlePoints = 900};
        battle.Reward().BattleReward.Medals = 60;
        Servers->Realm->Book({Profile::Instance().AuthenticationSettings.PlayerID, battle.End});
    }
    /// As a task or a lesson leads him there.
    void LeadSomewhere() {
        const auto buildings = base::EnumValues<VillageBuildingType>();
        if (OneOf(2))
            return BX::Core::Ask(&IVillageHeader::ShowBuilding, buildings[OneOf(int(buildings.size()))], nullptr);
        auto& screens = *SubpanelsContainer::Current();
        screens.ShowPanel(screens.PanelGetters()[OneOf(screens.PanelGetters().Count())]);
    }

    /// Who is refused at the login has to try again himself.
    void BeginAnew() {
        m_isWebRefusing = false;
        Restart();
        m_isWebRefusing = true;
    }

    // ---- What he presses

    std::vector<Vector2f> Buttons() const {
        std::vector<Vector2f> places;
        const auto add = [&](const Panel& screen) {
            for (const auto& control : screen.GetObject().GetAllBelow<Control>()) {
                const Vector3f at = screen.Camera()->WorldToScreen(control->GetObject().Position());
                if (control->EventClick && at.X > 0 && at.Y > 0 && at.X < float(Window.X) && at.Y < float(Window.Y))
                    places.push_back({at.X, at.Y});
            }
        };
        if (Front()) add(*Front());
        const auto header = UIManager::VillageHeader.Instance();
        if (header && header->CurrentPanel() && (places.empty() || m_random() % 4 == 0)) add(*header->CurrentPanel());
        return places;
    }
    Vector2f AnyPlace() {
        const auto buttons = Buttons();
        if (buttons.empty() || OneOf(6) == 0) return {float(OneOf(Window.X)), float(OneOf(Window.Y))};
        return Any(buttons);
    }
    void PressEscape() {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{engine::Key::Escape, isDown});
            Frames(2);
        }
    }
    void PressAt(Vector2f place, bool byMouse) {
        // Or he has no village any more.
        if (const auto board = Seen(); board == "DeleteAccount" || board == "ChangeAccount") return PressEscape();
        engine::Input& input = engine::Input::Current();
        const int finger = 1 + OneOf(3);
        if (byMouse) input.Report(engine::MouseMove{place});
        for (const bool isDown : {true, false}) {
            if (byMouse)
                input.Report(engine::MouseClick{engine::MouseButton::Left, isDown});
            else if (isDown)
                input.Report(engine::FingerDown{finger, place});
            else
                input.Report(engine::FingerUp{finger});
            Frames(1 + OneOf(2));
        }
    }
    /// Once, or several times in a row.
    void Press() {
        const bool byMouse = OneOf(3) == 0;
        const Vector2f place = AnyPlace();
        PressAt(place, byMouse);
        while (OneOf(2)) {
            Frames(OneOf(15));
            PressAt(OneOf(3) ? place : AnyPlace(), byMouse);
        }
        Frames(OneOf(20));
    }

    // ---- What has come of it

    /// Wherever he is, Escape leads him home.
    void GoHome() {
        for (int steps = 0; steps < 30; ++steps) {
            Settle();
            if (Seen() == "MainVillagePanel") return;
            PressEscape();
        }
        throw base::Exception("There is no way back from " + Seen());
    }
    void ExpectEqualVillages() {
        GoHome();
        do { // what he has said last is still on its way to the line
            RunUntil([this] { return m_line.IsEmpty(); });
            Play(1);
            Settle();
        } while (!m_line.IsEmpty());
        AtHome::ExpectEqualVillages();
    }

    std::string Goodbye;
    std::set<std::string> Words; ///< that the host has heard

private:
    /// On the network's thread. Some questions are refused.
    Task<base::HttpResponse> AnswerWeb(const base::HttpRequest& request) {
        if (++m_questions % 3 == 0 && m_isWebRefusing) return base::HttpResponse{.Code = StandIn::Forbidden};
        return Servers->Web(request);
    }

    std::atomic<bool> m_isWebRefusing = false;
    std::atomic<int> m_questions = 0;
    mutable std::minstd_rand m_random{uint32_t(Wish("SEED", 1))};
    SlowLine m_line{Clock};
    Subscriptions m_subscriptions;
    base::CancellationSource m_end;
};

/// SEED=2 in the environment presses elsewhere, PRESSES=2000 more often.
TEST_F(QuickHandsTest, EndNothingAndLoseNothing) {
    for (int press = 0; press < Wish("PRESSES", 200); ++press) {
        if (press % 20 == 0) BringBattle();
        if (press % 10 == 5) LeadSomewhere();
        Press();
        if (!PlayedProgram::IsHome()) BeginAnew(); // he has gone into a battle, or wants another language
        if (press % 50 == 49) ExpectEqualVillages();
    }
    if (std::getenv("PRESSES"))
        for (const std::string& word : Words) std::cout << word << '\n';
}

// ---- Among others

ENUM(Role, int32_t, Stranger, Member, Leader, Moderator)

/// The same on the screens where he meets other people, who have something to say too.
struct HandsAmongOthersTest : QuickHandsTest, testing::WithParamInterface<Role> {
    HandsAmongOthersTest() : QuickHandsTest(true) {}

    void Become(Role role) {
        const int32_t me = PlayersSession().AccountID;
        if (role == Role::Moderator) {
            const auto promotion = base::Make<ZR_Core::VillageActionSetModeratorData>();
            promotion->IsModerator = true;
            Servers->Realm->Book({me, promotion});
        }
        if (role != Role::Member && role != Role::Leader) return;
        StandIn::Clans& clans = *Servers->Clans;
        const auto all = clans.All();
        const auto open = std::ranges::find_if(all, [](const StandIn::Clan& clan) {
            return clan.Info.InvitePolicy == StandIn::ClanRecords::ClanInvitePolicyDto::Open &&
                   clan.Info.MinTrophies == 0;
        });
        ASSERT_NE(open, all.end());
        const auto isLeader = [](const auto& member) { return member.Rank == ClanRankType::Leader; };
        const int32_t leader = open->Members.Find(isLeader)->AccountId;
        clans.Join(me, {.ClanId = open->Info.Id});
        if (role == Role::Member) return;
        clans.ChangeRank(leader, me, ClanRankType::CoLeader);
        clans.ChangeLeader(leader, me);
    }
    void GoAmongOthers() {
        using enum PanelType;
        SubpanelsContainer::Current()->ShowPanel(
            Any(std::vector{CommunicationsPanel, CommunicationsPanel, ClanInfoPanel, LeaderboardsPanel}));
    }
    /// Somebody writes to all.
    void HearOfOthers() {
        const auto people = Servers->Players->All();
        const auto& somebody = people[OneOf(int(people.size()))];
        if (somebody.AccountId == PlayersSession().AccountID) return;
        ZR::MetagameService::Chats::ChatMessageDto message;
        message.ChannelId = StandIn::Chats::Region;
        message.Sender.AccountId = somebody.AccountId;
        message.Sender.PlayerName = somebody.Name;
        message.Text = "{1} ^CFF0000FF <b>";
        Servers->Realm->Chats->Write(message);
    }
};

TEST_P(HandsAmongOthersTest, AreNeverSentAway) {
    Become(GetParam());
    for (int press = 0; press < Wish("PRESSES", 60); ++press) {
        if (press % 12 == 0) GoAmongOthers();
        if (press % 5 == 0) HearOfOthers();
        Press();
        if (!PlayedProgram::IsHome()) BeginAnew();
    }
    ExpectEqualVillages();
}
INSTANTIATE_TEST_SUITE_P(Of, HandsAmongOthersTest, testing::ValuesIn(base::EnumValues<Role>()),
                         [](const auto& role) { return base::EnumText(role.param); });

}
