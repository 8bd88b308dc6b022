/*
 * Passes emotes directly to BattleSmileyController and reads back what the battle header panel
 * shows. Wait moves the manual clock and the frames forward together, since emotes expire by that
 * clock. ShownEmotes turns the items on the screen into lines of names, which the tests compare.
 */
#include "Clocks.h"
#include "base/ManualClock.h"
#include "client/hud/BattleScreen.h"
#include "client/hud/emotes/BattleSmileyContainer.h"
#include "client/hud/header/BattleHeaderPanel.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/data/kinds/PlayerLooks.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using ZR_Core::BattleSmileyDesc;
using ZR_Core::MessageRecipientType;

struct EmotesTest : BattleScreen<BattleHeaderPanel> {
    EmotesTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {
        Me = Battle->AccountID();
        // Splits the other players by team as seen from the local player, who is in neither list.
        for (const auto& player : Battle->SessionInfoPlayers)
            if (player->AccountID != Me)
                (player->TeamUID == Battle->GetLocalPlayerSessionInfo().TeamUID ? Friends : Enemies)
                    .push_back(player->AccountID);
    }
    void SendEmote(SmileyType type, int32_t sender, MessageRecipientType recipients = MessageRecipientType::All,
                   int32_t receiver = -1) {
        BattleSmileyDesc message;
        message.Type = type;
        message.SenderAccountID = sender;
        message.RecipientType = recipients;
        message.ReceiverAccountID = receiver;
        Battle->BattleController->BattleSmileyController->AddSmiley(message);
    }
    /// Returns the names in each shown emote, the latest first.
    std::vector<std::string> ShownEmotes() {
        std::vector<std::pair<float, std::string>> items;
        for (const auto& item : Screen.GetObject().Find("said")->GetAllInChildren<BattleSmileyQueueItem>()) {
            // Inactive parts are skipped: an emote from A to everyone gives "A", and one from A to
            // B gives "A B".
            std::string text = item->GetObject().Find("names/sender")->Get<ZRText>()->Text();
            for (const char* path : {"names/action/text", "names/receiver/name"})
                if (item->GetObject().Find(path)->IsActiveInHierarchy())
                    text += " " + item->GetObject().Find(path)->Get<ZRText>()->Text();
            // Negating Y makes the ascending sort put the highest item first: heights 10 and 30
            // become -10 and -30, and -30 sorts first.
            items.emplace_back(-item->GetObject().Position().Y, text);
        }
        std::ranges::sort(items);
        std::vector<std::string> texts;
        for (auto& item : items) texts.push_back(std::move(item.second));
        return texts;
    }
    /// Runs frames, and advances the device's clock, which emotes use.
    void Wait(double seconds) {
        for (double passed = 0; passed < seconds; passed += Step) {
            // The clock advances before the frame, so the frame already sees the new time.
            Clock.Advance(base::TimeSpan::FromSeconds(Step));
            Frame();
        }
    }
    std::string GetPlayerName(int32_t account) { return Battle->GetSessionInfoPlayerByAccount(account)->Name(); }

    base::ManualClock Clock;
    int32_t Me;
    std::vector<int32_t> Friends, Enemies;
};

TEST_F(EmotesTest, EmotesDisappearUnlessTheyAreRepeated) {
    SendEmote(SmileyType::Laugh, Me);
    SendEmote(SmileyType::Cry, Enemies[0], MessageRecipientType::Player, Me);
    Wait(1);
    EXPECT_THAT(ShownEmotes(), ElementsAre(GetPlayerName(Enemies[0]) + " " + GetPlayerName(Me), GetPlayerName(Me)));

    Wait(3);
    SendEmote(SmileyType::Laugh, Me); // the same emote again is shown for another 5 seconds
    // This ends 7 seconds after the start. The laugh repeated at 4 seconds lasts until 9, whereas
    // the cry from the start is gone. The next wait ends at 10 seconds, when the laugh has expired
    // too.
    Wait(3);
    EXPECT_THAT(ShownEmotes(), ElementsAre(GetPlayerName(Me)));
    Wait(3);
    EXPECT_THAT(ShownEmotes(), IsEmpty());
}

TEST_F(EmotesTest, EmotesOfUnknownPlayersAreNotShown) {
    // Each of these three messages has one unknown part: the sender, the receiver or the type.
    SendEmote(SmileyType::Laugh, 987654);
    SendEmote(SmileyType::Laugh, Me, MessageRecipientType::Player, 987654);
    SendEmote(SmileyType(4711), Me);
    Wait(1);
    EXPECT_THAT(ShownEmotes(), IsEmpty());
}

TEST_F(EmotesTest, AFloodOfEmotesDoesNotDelayOthers) {
    Battle->GetSessionInfoPlayerByAccount(Enemies[0])->SetName("<b>{1}"); // shown as it is
    const auto emotes = base::EnumValues<SmileyType>();
    double longest = 0;
    for (size_t i = 0; i < 300; i++) {
        SendEmote(emotes[i % emotes.size()], Enemies[0]);
        // Two emotes arrive per frame, so 300 emotes take 150 frames of 0.02 seconds, 3 seconds in
        // all.
        if (i % 2 == 0) continue;
        Clock.Advance(base::TimeSpan::FromSeconds(0.02));
        // Processor time of this thread is measured, so that waiting for other processes doesn't
        // count. Only the screen's own Tick lies between the two readings.
        const double start = ThreadCpuSeconds();
        Screen.Tick();
        longest = std::max(longest, ThreadCpuSeconds() - start);
        Frame();
    }
    RecordProperty("longest", std::to_string(longest));
    EXPECT_LT(longest, 0.05); // generous, because checks for memory errors make this five times slower
    SendEmote(SmileyType::Beer, Friends[0]);
    // Despite the flood, the friend's emote must be at the top within 2.5 seconds.
    Wait(2.5);
    EXPECT_EQ(ShownEmotes()[0], GetPlayerName(Friends[0]));
    // Parsing applies the markup, so the letters equal the name only if the tag and the
    // placeholder in it were treated as plain text.
    EXPECT_EQ(engine::ParsedText::Read(ShownEmotes().back()).Letters, U"<b>{1}");
    // The end of the battle must clear the emotes at once, without another frame.
    Battle->SetSessionState(BattleSessionState::BattleFinished);
    EXPECT_THAT(ShownEmotes(), IsEmpty());
}

}
