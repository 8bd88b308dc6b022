/*
 * Messages are filled in by hand, passed through the battle handlers, and judged by the returned
 * text and by what they changed in a small fight between two heroes. The fixture is itself that
 * fight, so the handlers act on the same session, characters and effects that the tests inspect. A
 * test starts as a receiver of the battle host's messages and becomes the host by setting
 * `IsServer`, after which the sender passed to `Handle` decides what is permitted. An empty answer
 * means that the message was accepted. Several tests send one message repeatedly and change a
 * single condition in between, so the order of their steps matters.
 */
#include "base/RecordType.h"
#include "game/battle/Fight.h"
#include "game/battle/signals/MapActionController.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/effects/kinds/Spirits.h"
#include "protocol/CountAllocations.h"
#include "protocol/battle/ArenaCommands.h"
#include "protocol/battle/BattleHandler.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/EffectCommands.h"
#include "protocol/battle/FightingCommands.h"
#include "protocol/battle/HandleMessage.h"
#include "protocol/battle/SteeringCommands.h"
#include "protocol/core/CmdValidator.h"
#include "protocol/core/MultiplayerCommands.h"

#include <gmock/gmock.h>

namespace ZR_MultiplayerCore {
namespace {

using testing::HasSubstr;

/// Two players with one hero each, and the messages that affect them.
class BattleHandlers : public testing::Test, protected Fight {
protected:
    // Member initializers run before this body, so both heroes have been added when the loop goes
    // through the players. Without the Battle state and the Loaded players, messages that act for
    // a hero would be answered with "This isn't allowed at this stage of the battle".
    BattleHandlers() {
        RegisterBattleHandlers(*Handlers);
        Fight::Session()->SetSessionState(BattleSessionState::Battle);
        for (const auto& player : Fight::Session()->SessionInfoPlayers)
            player->SetCurrentState(SessionInfoPlayer::State::Loaded);
    }

    // The flag is read at each call, so a test can switch roles after the fixture has been built.
    bool IsHost() const override { return IsServer; }
    void SaveClientCrashLog(const std::string& log) override { CrashLogs.push_back(log); }

    /// Returns the error, or an empty text. On the battle host, `sender` is a hero of the player who sent the message.
    std::string Handle(const base::Ref<CmdDesc>& message, const CharacterHuman* sender = nullptr) {
        // The hero is turned into a session player by its account ID. Without a sender, null is
        // passed on; on the host, a message that acts for a hero is then answered with "isn't in
        // the battle".
        return HandleMessage(*Handlers, message,
                             sender ? Fight::Session()->GetSessionInfoPlayerByAccount(sender->AccountID()) : nullptr);
    }
    // `M` is deduced from the member pointer, so `&CmdSetStateDesc::CharacterUID` is enough to get
    // a CmdSetStateDesc. The field has to be a uint32_t declared in the message class itself: for
    // an inherited field, the base class would be deduced instead.
    template <class M> static base::Ref<M> MakeMessageFor(const CharacterHuman& human, uint32_t M::*uid) {
        auto message = CmdDesc::Get<M>();
        (*message).*uid = human.UID();
        return message;
    }

    bool IsServer = false;
    // Kept in memory so that a test can check how many reports were made, not just their text.
    std::vector<std::string> CrashLogs;
    const base::Ref<CmdHandlerContainer> Handlers = base::Make<CmdHandlerContainer>();
    // The heroes are in opposing teams, 5 units apart on the z axis, and look in opposite
    // directions. The names are references to what `Add` returns, so changes made by handlers are
    // visible through them.
    CharacterHuman& Hero = Add(CharacterViewType::Swordsman, TeamType::Team1, {}, Vector3f::forward);
    CharacterHuman& Enemy = Add(CharacterViewType::Swordsman, TeamType::Team2, {0, 0, 5}, -Vector3f::forward);
};

/// Sets the character's UID and account wherever the record refers to a character.
void SetCharacter(const CharacterHuman& human, base::AnyRecord record) {
    // Nested records are handled by recursion, so an ID inside a member such as `SmileyInfo` is
    // set too. The match is by name alone: any number whose name ends in UID or Uid gets the
    // character's UID, whatever it refers to, and a name that also contains "Account" still counts
    // as a UID.
    for (const base::Member& member : record.Type.Members()) {
        const std::string name(member.Name);
        // The record holds a const pointer, but the callback writes through it. The object must
        // therefore really be mutable, as the rented messages are.
        member.Set(const_cast<void*>(record.Object), [&](void* value) {
            if (member.Type->Kind == base::ValueKind::Record) return SetCharacter(human, member.Type->Record(value));
            const bool isUid = name.ends_with("UID") || name.ends_with("Uid"),
                       isAccount = name.find("Account") != name.npos;
            if (isUid || isAccount)
                base::UseNumber(member.Type->Kind, value, [&](auto& number) {
                    // The IDs are converted to the field's own number type, because fields for
                    // them can differ in width and sign.
                    number = static_cast<std::decay_t<decltype(number)>>(isUid ? human.UID() : human.AccountID());
                });
        });
    }
}

// The first loop puts the enemy's IDs into messages sent by Hero's player and expects refusals.
// The second uses Hero's own IDs and expects that this particular refusal is absent.
TEST_F(BattleHandlers, RejectMessagesThatActForOthers) {
    IsServer = true;
    // These affect only the sender, or may be about other players. The hero has no grail to drop.
    constexpr std::string_view allowed = "CmdWantMoveDesc CmdPlayerSurrenderChangeDesc CmdSetAccountRateTypeDesc "
                                         "CmdModifySlotPlayerAIModeDesc CmdDropGrailDesc";
    int refused = 0;
    for (const auto& type : BX::Network::NetMessageModule::EnumerateNetMessageTypeInfos()) {
        // The list is searched as plain text, so a type whose name is just a part of a listed name
        // would be skipped as well.
        if (!type->Type.Name().starts_with("ZR_MultiplayerCore.Cmd") || allowed.find(type->Name()) != allowed.npos)
            continue;
        const auto message = BX::Network::NetMessageModule::RentNetMessage(*type);
        SetCharacter(Enemy, message->AsRecord());
        const std::string answer = Handle(message, &Hero);
        // A message without a handler can't affect anyone. ExistForEveryMessage checks which
        // handlers have to exist.
        if (answer == "no handler") continue;
        EXPECT_THAT(answer, HasSubstr("isn't allowed to send this")) << type->ToString();
        ++refused;
    }
    // Guards against a loop that passes because it skipped nearly everything. Exactly 80 refusals
    // would still fail; 81 are needed.
    EXPECT_GT(refused, 80);

    // Players may send these about their own hero.
    for (const auto& type : BX::Network::NetMessageModule::EnumerateNetMessageTypeInfos()) {
        const auto message = BX::Network::NetMessageModule::RentNetMessage(*type);
        SetCharacter(Hero, message->AsRecord());
        // Other errors are fine here, since these messages have little content beyond the IDs and
        // may name objects that don't exist.
        const bool isFromPlayers = HasAnyFlag(CmdValidator::AllowedSources(*type), NetworkNodeType::Client);
        if (isFromPlayers && type->Name() != "CmdSetNextSpawnedPlayerDesc") // the player has no ship
            EXPECT_THAT(Handle(message, &Hero), testing::Not(HasSubstr("isn't allowed to send this")))
                << type->ToString();
    }

    // Players may send this for themselves, but not if they don't take part in the battle.
    auto block = MakeMessageFor(Hero, &CmdSetStateDesc::CharacterUID);
    block->Action = CharacterAction::Block;
    block->Value = 1;
    // The same message is sent twice. The refusal must come before any change, so the block count
    // stays 0, and the accepted attempt then raises it to 1.
    EXPECT_THAT(Handle(block), HasSubstr("isn't in the battle"));
    EXPECT_EQ(Hero.StateController().StateBlock(), 0);
    EXPECT_EQ(Handle(block, &Hero), "");
    EXPECT_EQ(Hero.StateController().StateBlock(), 1);
}

/// The sender isn't disconnected, since some of these messages are just late.
TEST_F(BattleHandlers, IgnoreMessagesThatWouldGiveAnAdvantage) {
    IsServer = true;
    auto interaction = MakeMessageFor(Hero, &CmdSetStateDesc::CharacterUID); // no object is in reach
    interaction->Action = CharacterAction::Interact;
    interaction->Value = 1;
    EXPECT_THAT(Handle(interaction, &Hero), HasSubstr("Invalid input"));

    // Only enemies that the team has detected can be targets.
    auto target = MakeMessageFor(Hero, &CmdSetTargetDesc::CharacterUID);
    target->TargetUID = Enemy.UID();
    // At first the enemy is detected just by its own team, which doesn't help Hero in Team1.
    // Adding Team1 to the flags is the sole difference between the refused and the accepted
    // attempt.
    Enemy.SetDetected(TeamType::Team2);
    EXPECT_THAT(Handle(target, &Hero), HasSubstr("The character doesn't see the target"));
    Enemy.SetDetected(TeamType::Team1 | TeamType::Team2);
    EXPECT_EQ(Handle(target, &Hero), "");

    // The time is corrected. Otherwise, all later messages about this hero would be ignored as older ones.
    auto run = MakeMessageFor(Hero, &CmdSetIsRunToTargetDesc::CharacterUID);
    run->Time = 1e9f;
    EXPECT_EQ(Handle(run, &Hero), "");
    // The handler corrects the time in the message object itself, which is why it can be read back
    // here.
    EXPECT_EQ(run->Time, TimeManager::BattleHostTime());

    // Players need to own an emote, and can only send a few.
    auto emote = CmdDesc::Get<CmdSendBattleSmileyDesc>();
    emote->SmileyInfo.SenderAccountID = Hero.AccountID();
    emote->SmileyInfo.Type = SmileyType::Evil;
    EXPECT_THAT(Handle(emote, &Hero), HasSubstr("The player doesn't have that emote"));
    Fight::Session()->PlayersGameplayInfo[Hero.AccountID()]->Smileys.Add(SmileyType::Evil);
    auto& signals = *Battle().MapActionController; // also limits the number of emotes
    signals.Init(Battle());
    // The emote that is refused ends the loop without being counted, so the result is the number
    // of accepted ones. The bound of 100 keeps the loop from running forever if no limit applies.
    int emotes = 0;
    while (emotes < 100 && Handle(emote, &Hero).empty()) ++emotes;
    EXPECT_EQ(emotes, MapActionController::MaxActions());
    signals.DeInit();

    // Heroes can only act during the battle, and while their player is in it.
    auto block = MakeMessageFor(Hero, &CmdSetStateDesc::CharacterUID);
    block->Action = CharacterAction::Block;
    SessionInfoPlayer& player = *Fight::Session()->GetSessionInfoPlayerByAccount(Hero.AccountID());
    // Each row sets both the session state and the player's presence, since either can forbid the
    // action. Other errors don't count: in the first row the text is found, so the comparison
    // gives false, which equals `isAllowed`. The last row shows that the refusals end once both
    // conditions are met.
    for (const auto [state, presence, isAllowed] :
         {std::tuple(BattleSessionState::WaitStartBattle, SessionInfoPlayer::State::Loaded, false),
          {BattleSessionState::WaitPlayers, SessionInfoPlayer::State::Loaded, false},
          {BattleSessionState::Battle, SessionInfoPlayer::State::Left, false},
          {BattleSessionState::Battle, SessionInfoPlayer::State::Loaded, true}}) {
        Fight::Session()->SetSessionState(state);
        player.SetCurrentState(presence);
        EXPECT_EQ(Handle(block, &Hero).find("This isn't allowed at this stage of the battle") == std::string::npos,
                  isAllowed);
    }
}

/// Otherwise, the messages would reach the other players and cause errors in their games.
TEST_F(BattleHandlers, IgnoreUnknownValues) {
    IsServer = true;
    auto& signals = *Battle().MapActionController;
    signals.Init(Battle());
    auto signal = CmdDesc::Get<CmdDoMapActionDesc>();
    signal->AccountID = Hero.AccountID();
    // One fault is repaired before the next is tested: no type, then a type outside the enum, then
    // a bad position, and finally a valid signal.
    EXPECT_THAT(Handle(signal, &Hero), HasSubstr("The signal has no type"));
    signal->Type = MapActionType(250);
    EXPECT_THAT(Handle(signal, &Hero), HasSubstr("Unknown enum value"));
    signal->Type = MapActionType::Attack;
    // 1e38 is still a finite float, so a check for infinity or NaN alone wouldn't catch it.
    signal->Point.X = 1e38f;
    EXPECT_THAT(Handle(signal, &Hero), HasSubstr("The position is out of range"));
    signal->Point.X = 100;
    EXPECT_EQ(Handle(signal, &Hero), "");
    signals.DeInit();

    auto command = CmdDesc::Get<CmdSendBattleCommandDesc>();
    command->CommandInfo.SenderAccountID = Hero.AccountID();
    EXPECT_THAT(Handle(command, &Hero), HasSubstr("Unknown enum value")); // its type is 0
}

/// Covers the messages that the battle host sends, and those that it receives from players.
TEST_F(BattleHandlers, ExistForEveryMessage) {
    constexpr std::string_view handledElsewhere = // connecting, loading levels, measuring and voice chat
        "CmdCanConnectDesc CmdConnectAnswerDesc CmdDisconnectDesc CmdLevelLoadedDesc CmdResourcesPreparedDesc "
        "CmdStartGameDesc CmdPlayerBattleInfoDesc CmdUpdateClientPingDesc CmdRegisterBattleHostDesc "
        "CmdBattleLevelLoadedDesc CmdStartBattleSessionAnswerDesc CmdVivoxLoginTokenRequestDesc "
        "CmdVivoxLoginTokenAnswerDesc CmdVivoxJoinTokenRequestDesc CmdVivoxJoinTokenAnswerDesc PingRequest "
        "PingResponse";
    for (const CommandInfo& row : MultiplayerCommands::All()) {
        const auto* type = BX::Network::NetMessageModule::MayGetNetMessageTypeInfo(row.TypeId);
        // Nearly all messages of battles are logged at the level Debug and have no PrevCmd, unlike those to other
        // servers.
        const bool isOfBattle = HasAnyFlag(row.AllowedSources, NetworkNodeType::BattleHostOrClient) &&
                                !row.Sequence.PrevCmd && row.Settings.EventLevel == BX::Network::LogEventLevel::Debug;
        // Rows without a registered message type are skipped, as are those outside battles. The
        // exclusion list is again searched as plain text.
        if (!type || !isOfBattle || handledElsewhere.find(row.Name) != handledElsewhere.npos) continue;
        // The messages keep their default content and have no sender, so many answers may be
        // errors. Anything but "no handler" proves that a handler was found.
        EXPECT_NE(Handle(BX::Network::NetMessageModule::RentNetMessage(*type)), "no handler") << row.Name;
    }
}

TEST_F(BattleHandlers, ReportWhatIsMissing) {
    struct Row {
        base::Ref<CmdDesc> Message;
        std::string Answer;
    };
    // Each of these messages refers to something that can't be found, such as the UID 999 or the
    // account 77. The glyph keeps its default index, which the expected answer shows to be 0.
    auto target = MakeMessageFor(Hero, &CmdSetTargetDesc::CharacterUID);
    target->TargetUID = 999;
    auto companion = CmdDesc::Get<CmdChangeControlTypeDesc>();
    companion->AccountID = 77;
    auto ability = CmdDesc::Get<CmdAbilityActivateDesc>();
    ability->Desc.OwnerUID = Hero.UID();
    ability->Desc.AbilityType = static_cast<AbilityType>(3);
    auto glyph = CmdDesc::Get<CmdGlyphActivateDesc>();
    glyph->Desc.OwnerUID = Hero.UID();
    auto immunity = CmdDesc::Get<CmdSetHitImmunityDesc>();
    immunity->CharacterUID = 999;
    auto score = CmdDesc::Get<CmdScoringActionHappenedDesc>();
    score->OwnerCharacterId = score->TargetCharacterId = Hero.UID();
    // Answers consist of "NotValidated", the message's name and the reason. Just the start is
    // compared, because some texts continue with details. The two spaces before 999 belong to the
    // expected text.
    for (const Row& row : {Row{target, "CmdSetTargetDesc: Can't get target with uid 999"},
                           {companion, "CmdChangeControlTypeDesc: SessionInfoAI is null"},
                           {ability, "CmdAbilityActivateDesc: Unknown ability type: 3"},
                           {glyph, "CmdGlyphActivateDesc: There is no glyph with index 0"},
                           {immunity, "CmdSetHitImmunityDesc: Failed to find character  999 to set hit immunity!"},
                           {score, "CmdScoringActionHappenedDesc: Score item not found for "}})
        EXPECT_THAT(Handle(row.Message), testing::StartsWith("NotValidated " + row.Answer));
    // A UID that was never set is 4294967295, the largest uint32_t, so it can't be mistaken for
    // character 0.
    EXPECT_THAT(Handle(CmdDesc::Get<CmdCharacterRobbingDoorBreakDesc>()),
                testing::EndsWith(". Invalid CharacterUID 4294967295"));
    EXPECT_EQ(Handle(MakeMessageFor(Hero, &CmdMoveToRobBuildingDesc::CharacterUID)),
              "NotValidated CmdMoveToRobBuildingDesc: Invalid RobBuildingID -1");

    auto synch = CmdDesc::Get<CmdAiNeedRotateToTargetDesc>(); // unknown characters are ignored
    // The entries are applied in order. The unknown 999 must not stop the rest, and of the two
    // entries for Hero the later one wins, so the flag ends up true.
    synch->Flags.Add({999, true});
    synch->Flags.Add({Hero.UID(), false});
    synch->Flags.Add({Hero.UID(), true});
    EXPECT_EQ(Handle(synch), "");
    EXPECT_TRUE(Hero.Locomotion().ModeNormal->NeedRotateToTargetInStand);
}

TEST_F(BattleHandlers, LetHeroesFight) {
    auto target = MakeMessageFor(Hero, &CmdSetTargetDesc::CharacterUID);
    target->TargetUID = Enemy.UID();
    EXPECT_EQ(Handle(target), "");
    EXPECT_EQ(Hero.Target(), &Enemy);

    auto hit = CmdDesc::Get<CmdPunchableTakeHitDesc>();
    hit->PunchableUID = Enemy.UID();
    hit->PunchInfoSyncData.DamageDone = 100;
    hit->PunchInfoSyncData.EnemyUID = Hero.UID();
    // Read before the hit, as the later checks are relative to it: 100 damage gives health - 100,
    // and healing 30 gives health - 70.
    const float health = Enemy.HealthController->CurrentHealth();
    EXPECT_EQ(Handle(hit), "");
    EXPECT_EQ(Enemy.HealthController->CurrentHealth(), health - 100);
    EXPECT_EQ(Enemy.ReceivePunch.m_enemy, &Hero);

    auto heal = MakeMessageFor(Enemy, &CmdIncreaseHealthDesc::CharacterUID);
    heal->HealthCount = 30;
    // With this switch on, a heal also has to carry health values that match the character's. The
    // first attempt lacks them and must not heal, or the final result would be health - 40. The
    // switch is static, so it is turned off again for the sake of other tests.
    Character::NeedValidateHealthEquality = true;
    EXPECT_THAT(Handle(heal), testing::StartsWith("CurrentHealth not equal Account 10001"));
    heal->FillFrom(Enemy);
    EXPECT_EQ(Handle(heal), "");
    Character::NeedValidateHealthEquality = false;
    EXPECT_EQ(Enemy.HealthController->CurrentHealth(), health - 70);

    EXPECT_EQ(Handle(MakeMessageFor(Enemy, &CmdCharacterDeadDesc::CharacterUID)), "");
    EXPECT_TRUE(Enemy.Dead());
    // This message was accepted at the start of the test; the enemy's death alone makes it fail
    // now. That is why dying comes last.
    EXPECT_THAT(Handle(target), HasSubstr("Can't set dead target"));
}

TEST_F(BattleHandlers, NeedNoAllocationsForFrequentMessages) {
    auto move = MakeMessageFor(Hero, &CmdSignificantChangeMoveDesc::CharacterUID);
    auto state = MakeMessageFor(Hero, &CmdSetStateDesc::CharacterUID);
    auto run = MakeMessageFor(Hero, &CmdSetIsRunToTargetDesc::CharacterUID);
    const auto handle = [&] {
        // The container is called directly, so that the text returned by the fixture's `Handle`
        // isn't part of the measurement. The references are converted to the base type up front
        // for the same loop.
        for (const base::Ref<CmdDesc>& message :
             {base::Ref<CmdDesc>(move), base::Ref<CmdDesc>(state), base::Ref<CmdDesc>(run)})
            EXPECT_TRUE(Handlers->Handle(message).IsHandled());
    };
    // The first run absorbs allocations that happen just once, such as buffers that grow to their
    // final size. The second run is the one that is counted.
    handle();
    EXPECT_EQ(CountAllocations(handle), 0);
}

/// If a message has the wrong ID for an effect, the effect is found by its owner and type. Only the first such
/// message is reported.
TEST_F(BattleHandlers, FindEffectsByTheirOwner) {
    IsRemote = true; // the battle host makes the decisions
    const auto& ability = *Hero.Abilities[0];
    Hero.Abilities[0]->Activate({ability.EffectDesc(), Hero, AbilityType::Primary});
    // The test must stop here if there is no effect, because the next line accesses the first one.
    ASSERT_EQ(Hero.CharacterEffects.Count(), 1);
    CharacterEffect& effect = *Hero.CharacterEffects[0];

    auto finished = CmdDesc::Get<CmdCharacterEffectFinishedDesc>();
    finished->Populate(effect);
    EXPECT_EQ(finished->OwnerUid, Hero.UID());
    finished->Mode = FinishMode::Normal;
    // Replaces the right ID that `Populate` has set. The owner and type stay correct, which is
    // what the search falls back on.
    finished->EffectUid = 999;
    finished->TargetSelectionType = TargetSelectionType::Owner;
    // The flag is static and may still be set by an earlier test, which would suppress the report
    // expected below.
    CmdCharacterEffectDesc::ReportAlreadySaved = false;
    EXPECT_EQ(Handle(finished), "");
    EXPECT_TRUE(effect.Finished());
    // Repeating the message for the finished effect is no error, and it must not add a second log
    // to the single one expected below.
    EXPECT_EQ(Handle(finished), "");
    EXPECT_THAT(CrashLogs, testing::ElementsAre(HasSubstr("HACK is working ID: 999 Type: ")));
}

/// All peers number effects in the same way, including those of characters that only exist on other peers.
TEST_F(BattleHandlers, GiveEffectsTheSameIdsEverywhere) {
    IsRemote = true;
    const BXList<uint32_t> targets{999, Enemy.UID()}; // the first one doesn't exist here, but its effect counts
    // The IDs follow the order of the targets. If the last ID was 10, the missing character 999
    // uses up 11 and the enemy's effect gets 12, hence the 2. A handler that skipped 999 entirely
    // would give 11.
    const auto expectSecond = [&](uint32_t lastUid, CharacterEffectType type) {
        const auto* effect =
            Enemy.CharacterEffects.Find([type](const auto& effect) { return effect->CharacterEffectType() == type; });
        ASSERT_TRUE(effect) << base::EnumText(type);
        EXPECT_EQ((*effect)->UID(), lastUid + 2) << base::EnumText(type);
    };
    auto& effects = *Fight::Battle().CharacterEffectManager;

    CharacterHuman& shouter = Add(CharacterViewType::Brynhildr, TeamType::Team1, {3, 0, 0}, Vector3f::forward);
    shouter.Abilities[0]->Activate({shouter.Abilities[0]->EffectDesc(), shouter, AbilityType::Primary});
    const auto wave = CmdDesc::Get<CmdCharacterEffectFearWaveDesc>();
    wave->Populate(*shouter.CharacterEffects[0]);
    wave->CharacterUids = targets;
    // Has to be read after the test's own effects have been created and right before the message
    // is handled, as those effects may take IDs too.
    uint32_t lastUid = effects.LastEffectUID;
    EXPECT_EQ(Handle(wave), "");
    expectSecond(lastUid, CharacterEffectType::VulnerabilityFearWave);

    const auto glyph = base::Make<ZR_Core::EffectActivateDesc>();
    glyph->SetDirectBalanceDesc(ZR_Core::CreateEffectBalanceDesc(CharacterEffectType::Viscosity01));
    glyph->OwnerUID = glyph->TargetUID = Hero.UID();
    const auto area = CmdDesc::Get<CmdCharacterEffectAreaTargetsSelectedDesc>();
    // This effect is just the source of the message's data. The effects to be checked are created
    // by the handler.
    area->Populate(*effects.Create(*glyph));
    area->TargetsUID = targets;
    lastUid = effects.LastEffectUID;
    EXPECT_EQ(Handle(area), "");
    expectSecond(lastUid, CharacterEffectType::ViscosityAreaSlow01);

    // This player has joined while the spirits are on their way.
    glyph->SetDirectBalanceDesc(ZR_Core::CreateEffectBalanceDesc(CharacterEffectType::ValiantSpirit));
    const auto spirits = effects.Create(*glyph);
    // The targets are added to a copy of the effect's state, which is then applied as if it had
    // been received. The cast to a reference throws if the state is of another type.
    const auto state = spirits->ToSyncData();
    for (const uint32_t target : targets)
        dynamic_cast<CharacterEffectSpirit::SyncData&>(*state).AffectedTargets.Add({.TargetUID = target});
    spirits->ApplySyncData(*state);
    // Taken once before both arrivals. Index 0 stands for the missing character and uses up an ID,
    // so the enemy at index 1 again gets the second one.
    lastUid = effects.LastEffectUID;
    const auto arrival = CmdDesc::Get<CmdCharacterEffectSpiritReachedTargetDesc>();
    arrival->Populate(*spirits);
    for (arrival->TargetIndex = 0; arrival->TargetIndex < targets.Count(); ++arrival->TargetIndex)
        EXPECT_EQ(Handle(arrival), "");
    expectSecond(lastUid, CharacterEffectType::ValiantSpiritAreaBuff);
}

}
}
