/*
 * Operates the emote board in a running battle with keys and taps, and checks which messages reach
 * BattleSmileyController. The fixture first takes control of the player, then installs its own
 * voice service and finally subscribes to the messages, keeping the latest in SentMessage. Press
 * and Tap run a few frames themselves, so most effects can be checked right after them, while
 * slower ones are awaited with RunUntil.
 */
#include "client/hud/ShownBattle.h"
#include "client/hud/TestVoices.h"
#include "client/hud/header/UIBattleHeader.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "engine/input/Input.h"
#include "game/battle/signals/BattleSmileyController.h"
#include "game/characters/Kill.h"
#include "game/data/kinds/PlayerLooks.h"

namespace {

using ZR_Core::BattleCommandDesc;
using ZR_Core::BattleMessageDesc;
using ZR_Core::BattleSmileyDesc;
using ZR_Core::MessageRecipientType;

/// The board with which players send emotes and commands.
struct EmoteBoardTest : ShownBattle {
    EmoteBoardTest() {
        // The constructor's body runs after the members are initialised, so TakeControl has
        // already waited for the battle. Clone keeps the message's dynamic type, on which the
        // dynamic_casts in the tests rely.
        GameProgram().BattleController()->BattleSmileyController->EventAddSmiley +=
            [this](const BattleMessageDesc& message) { SentMessage = message.Clone(); };
    }
    static UIBattleHeader& Header() { return *UIManager::UIBattleHeader.As<UIBattleHeader>(); }
    static BattleSmileyBoard& Board() { return *Header().GetSmileyBoard(); }
    static engine::SceneObject& GetWidget(const std::string& path) { return *Board().GetObject().Find(path); }
    static bool IsShown(const std::string& path) { return GetWidget(path).IsActiveInHierarchy(); }
    static BXList<engine::Handle<BattleSmileyScrollItem>> Emotes() {
        return GetWidget("window/emotes").GetAllInChildren<BattleSmileyScrollItem>();
    }

    // Down and up are reported separately with three frames after each, so the program sees the
    // key held before it is released.
    void Press(engine::Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            RunFrames(3);
        }
    }
    void Open() {
        Press(engine::Key::B);
        ASSERT_TRUE(Board().IsShown());
    }

    // Members are initialised in the order of declaration: the battle is loaded first, and only
    // then does Speakers take over the singleton.
    InputController& Input = TakeControl();
    TestVoices Speakers; // replaces the program's voice service
    std::unique_ptr<BattleMessageDesc> SentMessage;
};

TEST_F(EmoteBoardTest, ThePlayerChoosesWhomTheyTalkToButCannotFloodTheChat) {
    Open();
    EXPECT_FALSE(Input.IsInputActive());
    const auto* recipient = GetWidget("window/enemies/enemy2").Get<SmileyRecipient>().Get();
    Tap(recipient->GetObject());
    ASSERT_EQ(Emotes().Count(), 2);
    Tap(Emotes()[1]->GetObject());
    EXPECT_FALSE(Board().IsShown());
    EXPECT_TRUE(Input.IsInputActive());
    const auto* emote = dynamic_cast<BattleSmileyDesc*>(SentMessage.get());
    ASSERT_TRUE(emote);
    EXPECT_EQ(emote->Type, SmileyType::Cry);
    EXPECT_EQ(emote->RecipientType, MessageRecipientType::Player);
    EXPECT_EQ(emote->ReceiverAccountID, recipient->RecipientInfo->AccountID);

    Open();
    EXPECT_TRUE(IsShown("window/enemies/enemy2/chosen")) << "the selection is kept";
    EXPECT_FALSE(IsShown("window/commands/key/touch")) << "this arena has no use for the command about the key";
    Tap(GetWidget("window/friends/team"));
    Tap(GetWidget("window/commands/help"));
    const auto* command = dynamic_cast<BattleCommandDesc*>(SentMessage.get());
    ASSERT_TRUE(command);
    EXPECT_EQ(command->Type, CommandType::HelpMe);
    EXPECT_EQ(command->RecipientType, MessageRecipientType::Team);

    Open();
    Tap(Emotes()[0]->GetObject()); // the third message, which starts a cooldown
    // Cleared so that the check after the next tap can tell a blocked emote from the one just
    // sent.
    SentMessage = nullptr;
    Open();
    EXPECT_TRUE(IsShown("window/cooldown"));
    EXPECT_FALSE(IsShown("window/commands"));
    Tap(Emotes()[0]->GetObject());
    EXPECT_FALSE(SentMessage);
    // The cooldown must end by itself within 6 seconds while the board stays open.
    EXPECT_TRUE(RunUntil(6, [] { return IsShown("window/commands"); }));
    EXPECT_FALSE(IsShown("window/cooldown"));
    Press(engine::Key::Escape);
    EXPECT_FALSE(Board().IsShown());
}

TEST_F(EmoteBoardTest, KeysDoNothingElseWhileTheBoardIsOpen) {
    Open();
    for (const engine::Key key : {engine::Key::M, engine::Key::N}) Press(key);
    // False is the good result: for a whole second, the joystick panel remained the current one.
    EXPECT_FALSE(RunUntil(1, [] { return !FindPanel<JoystickPanel>(); })) << "the map or the statistics have opened";
    const auto& strike = *FindPanel<JoystickPanel>()->GetObject().Find("actions/strong_attack")->Get<UIBehaviourBase>();
    int32_t strikes = 0;
    Subscriptions counting;
    // Counts presses that arrive at the attack control itself. The same key must add nothing while
    // the board is open and exactly one after it has closed.
    counting.Add(strike.Control()->EventDown, [&] { ++strikes; });
    Press(engine::Key::E);
    EXPECT_EQ(strikes, 0);
    Press(engine::Key::B);
    EXPECT_FALSE(Board().IsShown()) << "the key that opens the board also closes it";
    Press(engine::Key::E);
    EXPECT_EQ(strikes, 1);
    Press(engine::Key::M);
    EXPECT_TRUE(RunUntil(LoadingTimeout, [] { return FindPanel<BattleSubpanels>(); }));
}

TEST_F(EmoteBoardTest, TheBoardAlsoWorksWhileThePlayerChoosesAHero) {
    const auto slot = FindPanel<JoystickPanel>()->GetObject().Find("lineup/slot1")->Get<BattleCharacterSlotBehaviour>();
    // Loops over a copy of the list, so the loop stays valid if a death changes the manager's own
    // list.
    for (const auto& hero : BXList(GameProgram().BattleController()->CharacterManager->Humans()))
        if (hero->AccountID() == LocalPlayerInfo().AccountID) Kill(*hero);
    ASSERT_TRUE(RunUntil(60, [&] { return slot->ChoiceListShown(); }));
    Open();
    // The board hides the list of heroes while it is open and must bring it back on closing.
    EXPECT_FALSE(slot->ChoiceListShown());
    Press(engine::Key::B);
    EXPECT_TRUE(slot->ChoiceListShown()) << "the player is still choosing a hero";
}

TEST_F(EmoteBoardTest, SomeCommandsNeedAPositionOnTheMap) {
    Open();
    Tap(GetWidget("window/commands/attack"));
    EXPECT_FALSE(Board().IsShown());
    ASSERT_TRUE(RunUntil(LoadingTimeout,
                         [] { return FindPanel<BattleSubpanels>() && FindPanel<BattleSubpanels>()->IsMapShown(); }));
    // The tap only opens the map in the mode for this command. No message has been sent at this
    // point, as the position is still to be chosen.
    EXPECT_EQ(Frontend().MapActionType, MapActionType::Attack);
    EXPECT_FALSE(SentMessage);
}

TEST_F(EmoteBoardTest, PlayersWhoMuteTheirTeamCannotTalkToIt) {
    SoundManager& sounds = SoundManager::Instance();
    sounds.SetVoiceIncomingEnabled(true);
    sounds.SetVoiceOutcomingEnabled(true);
    Open();
    ASSERT_TRUE(IsShown("voice"));
    const auto bot = GetWidget("voice/1").Get<VoiceChatParticipantSlot>();
    Tap(bot->GetObject());
    EXPECT_TRUE(Speakers.IsPlayerMuted(*bot->ParticipantSessionInfo()));
    EXPECT_TRUE(IsShown("voice/1/muted"));
    Press(engine::Key::B);
    Open();
    EXPECT_FALSE(IsShown("voice/1/muted")) << "when the board opens, even muted bots look unmuted";
    Tap(bot->GetObject());
    EXPECT_TRUE(IsShown("voice/1/muted")) << "each tap changes the icon";
    Tap(GetWidget("voice/hear"));
    // One tap on the button for hearing must switch off both directions, so the player can't speak
    // to a team they don't hear.
    RunFrames(20);
    EXPECT_FALSE(sounds.VoiceIncomingEnabled());
    EXPECT_FALSE(sounds.VoiceOutcomingEnabled());
}

}
