#include "client/hud/BattleScreen.h"
#include "client/hud/TestVoices.h"
#include "client/hud/header/BattleHeaderPanel.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;

struct SpeakersTest : TestVoices, BattleScreen<BattleHeaderPanel> {
    SpeakersTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {}
    std::vector<std::string> ShownSpeakers() {
        std::vector<std::string> names;
        for (const char* slot : {"speakers/1", "speakers/2", "speakers/3", "speakers/4", "speakers/5", "speakers/6"})
            if (Screen.GetObject().Find(slot)->IsActive())
                names.push_back(GetWidget<VoiceChatIndicatorSlot>(slot).ParticipantSessionInfo()->Name());
        return names;
    }
};

TEST_F(SpeakersTest, TeammatesWhoSpeakAreShown) {
    SessionInfoPlayer& me = Battle->GetLocalPlayerSessionInfo();
    std::vector<SessionInfoPlayer*> friends, enemies;
    for (const auto& player : Battle->SessionInfoPlayers)
        if (player.Get() != &me) (player->TeamUID == me.TeamUID ? friends : enemies).push_back(player.Get());
    ASSERT_EQ(friends.size(), 2u);
    EXPECT_THAT(ShownSpeakers(), ElementsAre());

    StartSpeaking(me);
    StartSpeaking(*enemies[0]);
    StartSpeaking(*friends[0]);
    EXPECT_THAT(ShownSpeakers(), ElementsAre(friends[0]->Name(), me.Name())) << "the local player comes last";

    MutePlayer(*friends[1], true);
    StartSpeaking(*friends[1]);
    friends[0]->SetCurrentState(SessionInfoPlayer::State::Left);
    EXPECT_THAT(ShownSpeakers(), ElementsAre(me.Name()));
}

}
