#pragma once

#include "client/battle/ViewRegistrySubscriber.h"
#include "client/hud/feed/HUDMessageContainer.h"
#include "client/hud/feed/HUDMessageValor.h"
#include "core/events/ViewSubscriptions.h"
#include "game/battle/robbing/RobBuilding.h"
#include "game/battle/session/ObjectManager.h"

/// The feed of a battle: informs the player about kills, keys, gates, ships and other events. The settings of a message
/// define in which of three areas of the screen it appears.
///
/// HUDMessagesController.cpp implements the feed itself, and HUDMessagesControllerEvents.cpp the messages for events of
/// the battle.
class HUDMessagesController final : public UIBehaviourBase {
public:
    void OnInit() override;
    void OnDeInit() override;
    void Tick() override;

    /// Returns false for a type without settings.
    bool ShowMessage(HUDMessageType type, base::Ref<HUDMessageArgs> args);
    /// Removes all messages of a type. The current one fades out.
    void RemoveMessage(HUDMessageType type);
    /// While messages are inactive, their time passes, but they aren't visible.
    void SetActiveMessages(bool isActive);
    void ShowValorCounter(bool isShown) { m_messageValorContainer->GetObject().SetActive(isShown); }

    /// A message that announces how much time is left.
    class UniqueMessage {
    public:
        float TimeLeft() const noexcept { return m_timeLeft; }
        const std::string& MessageText() const noexcept { return m_messageText; }
        bool IsIgnoredForArenaType(ArenaType arena) const { return m_ignoredArenas.Contains(arena); }
        RECORD(UniqueMessage)

    private:
        BXList<ArenaType> m_ignoredArenas;
        float m_timeLeft = 0;
        std::string m_messageText; // a localisation key
    };
    /// The countdown at the end of the battle. It appears when TimeLeft seconds are left, changes colour at
    /// ImportantTimeLeft, and stays for LifeAfterTimerEnded seconds after it has reached 0.
    class TimeLeftTimer {
    public:
        float TimeLeft() const noexcept { return m_timeLeft; }
        float ImportantTimeLeft() const noexcept { return m_importantTimeLeft; }
        float LifeAfterTimerEnded() const noexcept { return m_lifeAfterTimerEnded; }
        RECORD(TimeLeftTimer)

    private:
        float m_timeLeft = 0, m_importantTimeLeft = 0, m_lifeAfterTimerEnded = 0;
    };
    RECORD(HUDMessagesController)

private:
    using Args = base::Ref<HUDMessageArgs>;

    void PreloadResources() const;
    float TimeLeft() const;
    void OnSessionStateChanged(BattleSessionState state);
    void ShowTimeReports(float timeLeft);
    std::array<engine::Handle<HUDMessageContainer>, 3> Containers() const;
    HUDMessageContainer& ContainerOf(const HUDMessageSettings& settings) const;

    // ---- Events of the battle

    void StartReceiveBattleEvents();
    void StopReceiveBattleEvents();
    void SubscribeToCharacter(CharacterHuman& character, ViewSubscriptions& subscriptions);
    void SubscribeToObject(InteractiveObject& object, ViewSubscriptions& subscriptions);

    void OnCharacterKilled(Character& victim, Character& killer, const PunchInfo& punch);
    void OnSuicide(Character& victim, const PunchInfo& punch);
    void ShowKill(Character& victim, Character& killer, bool isPlayerKill, int32_t score);
    static HUDMessageType KillType(bool isPlayerKill, const Character& killer);
    void ShowAssist(Character& victim, Character& killer, int32_t score);
    void ShowStreaks(Character& victim, const PunchInfo& punch);
    void OnCharacterDroppedSilverOnDead(Character& victim, const PunchInfo& punch, int32_t silver);
    void OnScoringActionHappened(int32_t score, Character& actor, const base::Ptr<Character>& target, ActionType type);
    void OnLootCollected(Character& collector, LootObject& loot);
    void OnBuildingRobbed(Character& robber, RobBuilding& building);
    void OnGrailChanged(Grail& grail);
    void OnDrakkarBroken(Drakar& drakkar, const PunchInfo& punch, bool isSynced);
    void OnSurrenderChanged(Team& team, int32_t accountId, bool isSurrendered);
    void OnWaitSurrenderChanged(TeamType team, bool isWaiting);
    void OnTeamWin(const base::Ptr<Team>& team, BattleEndReason reason);
    void OnDomination(TeamType team);
    void OnAllGatesOpened();
    void OnEffectChanged(Character& character, CharacterEffect& effect, bool isAdded);
    void OnRobbingHouseEnter(RobBuilding& building);
    engine::Routine<> ShowDelayedRobbery(base::Ref<RobBuilding> building, base::Ref<CharacterHuman> robber);
    static BXDictionary<RobbedGoodType, RobbedGoodAmount> GoodsOf(const ZR_Core::Rob::LootRobbingEvent& loot,
                                                                  int32_t accountId);

    /// Shows a message with the character's name and image. If the local player has earned valor, also
    /// shows how much.
    void ShowAchievement(HUDMessageType type, Character& actor, int32_t score);
    void ShowAchievement(HUDMessageType type, Character& actor, int32_t score, Args args);
    Args KillArgs(Character& victim, Character& killer, Args args) const;

    // ---- Names, as parts of a text with tags

    std::string GetActorNameColoredSdfText(const Character& character) const;
    std::string GetAccountNameColored(int32_t accountId) const;

    // Set by designers:
    BXList<HUDMessageSettings> m_messageSettingsList;
    int32_t m_minKillStreakKills = 3, m_minDeathStreakDeaths = 3;
    BXList<UniqueMessage> m_reportsOfTheBattleEnded;
    TimeLeftTimer m_timeLeftTimer;
    engine::Handle<HUDMessageContainer> m_importantMessagesContainer, m_unimportantMessagesContainer,
        m_headerMessagesContainer;
    engine::Handle<HUDMessageValorContainer> m_messageValorContainer;
    engine::Color m_friendlyTeamColor{0, 0, 1, 1}, m_enemyTeamColor{1, 0, 0, 1}, m_npcColor{0.5f, 0.5f, 0.5f, 1};

    BXDictionary<HUDMessageType, base::Ptr<const HUDMessageSettings>> m_messageSettings;
    float m_endTime = 0; // of the battle
    bool m_needShowTimeLeftTimerMessage = false;
    bool m_isStartedReceiveBattlleEvents = false;
    ViewSubscriptions m_battleSubscriptions;
    ViewRegistrySubscriber<CharacterHuman> m_characters;
    ViewRegistrySubscriber<InteractiveObject> m_objects;
    ViewRegistrySubscriber<Drakar> m_drakkars;
};
