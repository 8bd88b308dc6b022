#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/battle/session/TutorialBattleSession.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/characters/CharacterManager.h"
#include "game/data/records/BattleRecords.h"
#include "tutorial/battle/PlayerTutorialAction.h"
#include "tutorial/steps/Bases.h"
#include "tutorial/steps/ITutorialManager.h"
#include "tutorial/steps/TutorialCharacterRespawnContainer.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/SmallBuildings.h"

// Steps that control the course of a battle and its participants.

// ---- Time

/// Slow motion.
class TimeScaleTutorialAction final : public OverrideStep {
    void Apply() override { TimeManager::SetTimeScale(m_scale); }
    void Revert() override { TimeManager::SetTimeScale(1); }
    RECORD(TimeScaleTutorialAction)

private:
    float m_scale = 0.5f;
};
DESCRIBE(TimeScaleTutorialAction, Base<OverrideStep>, m_scale)

/// Delays the start of the battle until this step is hidden.
class DelayedStartBattleTutorialAction final : public TutorialActionWithHideSettings {
public:
    void Tick() override {
        TutorialActionWithHideSettings::Tick();
        if (IsShowing() || IsShown() || IsHiding()) StartBattleIn(1000);
    }
    void FinishHide() override {
        StartBattleIn(0);
        TutorialActionWithHideSettings::FinishHide();
    }
    RECORD(DelayedStartBattleTutorialAction)

private:
    void OnShowing() override { StartBattleIn(1000); }
    static void StartBattleIn(float seconds) {
        Battle().SetStartBattleTime(TimeManager::RealtimeSinceStartup() + seconds);
    }
};
DESCRIBE(DelayedStartBattleTutorialAction, Base<TutorialActionWithHideSettings>)

/// Waits until the battle is visible.
class WaitHideLoadingScreenTutorialAction final : public TutorialAction {
    void OnShowing() override {
        m_shownSubscriptions.Add(Tutorial()->EventLoadingScreenHidden, [this] { StartHide(); });
    }
    RECORD(WaitHideLoadingScreenTutorialAction)
};
DESCRIBE(WaitHideLoadingScreenTutorialAction, Base<TutorialAction>)

// ---- The result

/// Discards the player's latest battle results, so that they aren't shown.
class ClearBattleResultTutorialAction final : public InstantStep {
    void Do() override { PlayerBattleResults().clear(); }
    RECORD(ClearBattleResultTutorialAction)
};
DESCRIBE(ClearBattleResultTutorialAction, Base<InstantStep>)

/// Decides the tutorial's first battle: the player's team has won, and only has to sail home. Also records the result.
class LogBattleResultsTutorialAction final : public InstantStep {
    void Do() override {
        dynamic_cast<TutorialBattleSession&>(Session()).LogBattleResults(/*isBattleWithRewards*/ false,
                                                                         /*firstTutorial*/ true);
    }
    RECORD(LogBattleResultsTutorialAction)
};
DESCRIBE(LogBattleResultsTutorialAction, Base<InstantStep>)

// ---- Participants

/// When a character spawns at the point of a listed entry, assigns it to that entry. If a second character spawns at
/// the same point, it is assigned to the first free entry.
class WaitTeamSpawnTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_spawnCount = 0;
        for (const auto& container : m_respawnContainers)
            m_shownSubscriptions.Add(
                container->RespawnPoint()->EventCharacterSpawn,
                [this, container](RespawnPoint&, Character& character) { AssignCharacter(container, character); });
    }
    void AssignCharacter(const TutorialCharacter& entry, Character& character) {
        const auto* const free =
            entry->Character() ? m_respawnContainers.Find([](const auto& candidate) { return !candidate->Character(); })
                               : &entry;
        if (free) (*free)->SetCharacter(character);
        if (++m_spawnCount == m_respawnContainers.Count()) StartHide();
    }
    RECORD(WaitTeamSpawnTutorialAction)

private:
    BXList<TutorialCharacter> m_respawnContainers; // each has its own spawn point
    int32_t m_spawnCount = 0;
};
DESCRIBE(WaitTeamSpawnTutorialAction, Base<TutorialAction>, m_respawnContainers)

/// Assigns characters to the listed entries: first the bots' heroes that already exist, then every character that
/// spawns.
class WaitSpawnBotsTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_currentIndex = 0;
        const auto characters = Battle().CharacterManager;
        m_shownSubscriptions.Add(characters->EventObjectRegistered,
                                 [this](CharacterHuman& hero) { AssignCharacter(hero); });
        for (const auto& player : BXList(Session().SessionInfoPlayers)) {
            if (!player->IsBot() || !player->CharacterExist()) continue;
            AssignCharacter(*characters->GetCharacterHuman(player->CharacterUID()));
            for (const auto& companion : player->AIs())
                if (companion->CharacterExist())
                    AssignCharacter(*characters->GetCharacterHuman(companion->CharacterUID()));
        }
    }
    void AssignCharacter(CharacterHuman& hero) {
        if (m_currentIndex == m_respawnContainers.Count()) return;
        m_respawnContainers[m_currentIndex++]->SetCharacter(hero);
        if (m_currentIndex == m_respawnContainers.Count()) StartHide();
    }
    RECORD(WaitSpawnBotsTutorialAction)

private:
    BXList<TutorialCharacter> m_respawnContainers;
    int32_t m_currentIndex = 0;
};
DESCRIBE(WaitSpawnBotsTutorialAction, Base<TutorialAction>, m_respawnContainers)

/// Renames the bots. If the list is too short, the others keep their names.
class SetBotNamesTutorialAction final : public InstantStep {
    void Do() override {
        int32_t ownCount = 0, enemyCount = 0;
        for (const auto& player : BXList(Session().SessionInfoPlayers)) {
            if (!player->IsBot()) continue;
            const bool isOwn = IsLocalTeam(player->TeamUID);
            const auto& names = isOwn ? m_playerTeamNames : m_enemyTeamNames;
            int32_t& next = isOwn ? ownCount : enemyCount;
            if (next == names.Count()) continue;
            const std::string& name = names[next++];
            player->SetName(m_translate ? StringExt::Translate(name) : name);
        }
    }
    RECORD(SetBotNamesTutorialAction)

private:
    BXList<std::string> m_playerTeamNames, m_enemyTeamNames;
    bool m_translate = false; // the names are localisation keys
};
DESCRIBE(SetBotNamesTutorialAction, Base<InstantStep>, m_playerTeamNames, m_enemyTeamNames, m_translate)

/// Allows players' heroes to spawn at this point.
class EnableMPRespawnTutorialAction final : public OverrideStep {
    void Apply() override { m_respawnContainer->RespawnPoint()->SetEnabled(true); }
    void Revert() override { m_respawnContainer->RespawnPoint()->SetEnabled(false); }
    RECORD(EnableMPRespawnTutorialAction)

private:
    TutorialCharacter m_respawnContainer;
};
DESCRIBE(EnableMPRespawnTutorialAction, Base<OverrideStep>, m_respawnContainer)

// ---- What the participants do

/// Waits until the character has reached the point it was sent to.
class WaitReachMovePointTutorialAction final : public TutorialAction {
    void OnShown() override {
        m_shownSubscriptions.Add(m_container->CharacterHuman()->EventReachMovePoint,
                                 [this](CharacterHuman&) { StartHide(); });
    }
    RECORD(WaitReachMovePointTutorialAction)

private:
    TutorialCharacter m_container;
};
DESCRIBE(WaitReachMovePointTutorialAction, Base<TutorialAction>, m_container)

/// Waits until the player holds a torch.
class WaitAttachTorchTutorialAction final : public PlayerTutorialAction {
    void OnPlayerChanged(base::Ptr<::CharacterHuman> player) override {
        m_playerSubscriptions.Clear();
        PlayerTutorialAction::OnPlayerChanged(player);
        if (player)
            m_playerSubscriptions.Add(player->EventAttachWeapon, [this](::CharacterHuman&, Weapon& weapon, bool) {
                if (weapon.IsTorch()) StartHide();
            });
    }
    void Release() override {
        m_playerSubscriptions.Clear();
        PlayerTutorialAction::Release();
    }
    RECORD(WaitAttachTorchTutorialAction)

private:
    Subscriptions m_playerSubscriptions;
};
DESCRIBE(WaitAttachTorchTutorialAction, Base<PlayerTutorialAction>)

// ---- Steps that skip a tutorial screen if the player has already bought a figurehead, or put one on the ship

static bool IsBought(const ZR_Core::DrakkarHeadBalanceDesc& head) { return head.Type != DrakkarHeadType::Default; }

class CheckDrakkarHeadBoughtTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override {
        return std::ranges::any_of(Village().Knorr().OwnedHeads(), [](const auto& head) { return IsBought(*head); });
    }
    RECORD(CheckDrakkarHeadBoughtTutorialAction)
};
DESCRIBE(CheckDrakkarHeadBoughtTutorialAction, Base<InstantStep>)

class CheckDrakkarHeadSetupTutorialAction final : public InstantStep {
public:
    bool IsScreenFinished() const override { return IsBought(*Village().Drakkar().CurrentHead()); }
    RECORD(CheckDrakkarHeadSetupTutorialAction)
};
DESCRIBE(CheckDrakkarHeadSetupTutorialAction, Base<InstantStep>)
