#include "Clocks.h"
#include "base/ManualClock.h"
#include "client/hud/BattleScreen.h"
#include "client/hud/emotes/BattleSmileyContainer.h"
#include "client/hud/header/BattleHeaderPanel.h"
#include "client/input/InputController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/data/kinds/PlayerLooks.h"
#include "ui/touch/Control.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::BattleMessageDesc;
using ZR_Core::BattleSmileyDesc;
using ZR_Core::MessageRecipientType;

struct EmotesTest : BattleScreen<BattleHeaderPanel> {
    EmotesTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {
        Me = Battle->AccountID();
        for (const auto& player : Battle->SessionInfoPlayers)
            if (player->AccountID != Me)
                (player->TeamUID == Battle->GetLocalPlayerSessionInfo().TeamUID ? Friends : Enemies)
                    .push_back(player->AccountID);
        Battle->BattleController->BattleSmileyController->EventAddSmiley +=
            [this](const BattleMessageDesc& message) { Sent.push_back(message.Clone()); };
    }
    void Say(SmileyType type, int32_t sender, MessageRecipientType to = MessageRecipientType::All,
             int32_t receiver = -1) {
        BattleSmileyDesc message;
        message.Type = type;
        message.SenderAccountID = sender;
        message.RecipientType = to;
        message.ReceiverAccountID = receiver;
        Battle->BattleController->BattleSmileyController->AddSmiley(message);
    }
    /// Returns the latest emote first.
    std::vector<std::string> Shown() {
        std::vector<std::pair<float, std::string>> items;
        for (const auto& item : Screen.GetObject().Find("said")->GetAllBelow<BattleSmileyQueueItem>()) {
            std::string text = item->GetObject().Find("names/sender")->Get<ZRText>()->Text();
            for (const char* more : {"names/action/text", "names/receiver/name"})
                if (item->GetObject().Find(more)->IsActiveInHierarchy())
                    text += " " + item->GetObject().Find(more)->Get<ZRText>()->Text();
            items.emplace_back(-item->GetObject().Position().Y, text);
        }
        std::ranges::sort(items);
        std::vector<std::string> texts;
        for (auto& item : items) texts.push_back(std::move(item.second));
        return texts;
    }
    /// Waits in real time, which emotes use.
    void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += Step) {
            Clock.Advance(base::TimeSpan::FromSeconds(Step));
            Frame();
        }
    }
    std::string Name(int32_t account) { return Battle->GetSessionInfoPlayerByAccount(account)->Name(); }
    BattleSmileyBoard& Board() { return *Screen.SmileyBoard(); }
    void Press(const std::string& place) {
        Board()
            .GetObject()
            .Find("window")
            ->Find(place)
            ->Get<BX::Core::Engine::UILegacy::Control>()
            ->EventClick.SafeInvoke();
    }

    base::ManualClock Clock;
    int32_t Me;
    std::vector<int32_t> Friends, Enemies;
    std::vector<std::unique_ptr<BattleMessageDesc>> Sent;
};

TEST_F(EmotesTest, MessagesWaitForTheirTurn) {
    Say(SmileyType::Laugh, Me);
    Say(SmileyType::Cry, Enemies[0], MessageRecipientType::Player, Me);
    Wait(1);
    EXPECT_THAT(Shown(), ElementsAre(Name(Enemies[0]) + " " + Name(Me), Name(Me)));

    Wait(3);
    Say(SmileyType::Laugh, Me); // the same emote again is shown for another 5 seconds
    Wait(3);
    EXPECT_THAT(Shown(), ElementsAre(Name(Me)));
    Wait(3);
    EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(EmotesTest, WhoIsGoneIsNotShown) {
    Say(SmileyType::Laugh, 987654);
    Say(SmileyType::Laugh, Me, MessageRecipientType::Player, 987654);
    Say(SmileyType(4711), Me);
    Wait(1);
    EXPECT_THAT(Shown(), IsEmpty());
}

TEST_F(EmotesTest, SomebodyWhoShoutsDelaysNobody) {
    Battle->GetSessionInfoPlayerByAccount(Enemies[0])->SetName("<b>{1}");
    const auto emotes = base::EnumValues<SmileyType>();
    double longest = 0;
    for (size_t i = 0; i < 300; i++) {
        Say(emotes[i % emotes.size()], Enemies[0]);
        if (i % 2 == 0) continue;
        Clock.Advance(base::TimeSpan::FromSeconds(0.02));
        const double before = OwnSeconds();
        Screen.Tick();
        longest = std::max(longest, OwnSeconds() - before);
        Frame();
    }
    RecordProperty("longest", std::to_string(longest));
    EXPECT_LT(longest, 0.05); // with memory checks, which take five times as long
    Say(SmileyType::Beer, Friends[0]);
    Wait(2.5);
    EXPECT_EQ(Shown()[0], Name(Friends[0]));
    EXPECT_EQ(engine::MarkedText::Read(Shown().back()).Letters, U"<b>{1}");
    Battle->SetSessionState(BattleSessionState::BattleFinished);
    EXPECT_THAT(Shown(), IsEmpty());
}

}
