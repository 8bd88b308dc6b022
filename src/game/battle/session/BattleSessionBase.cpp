/*
 * Runs one battle as a state machine over two teams, the records of the players and their
 * companions, and the battle and scene controllers. Tick and LateTick choose their work by session
 * state, and SetSessionState stores a new state, has the results calculated if the battle is
 * finishing, and then tells the listeners. Joining players are entered into several containers,
 * which the lookups search by account, connection or character. Character commands end in the lock
 * manager, the character's locomotion or the character manager. Init has to come before players
 * join, because joining puts them into a team.
 */
#include "game/battle/session/BattleSessionBase.h"

#include "core/events/Collecting.h"
#include "game/battle/IMainManager.h"
#include "game/battle/loot/RandomLoot.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/BotManager.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/TargetTerrain.h"
#include "game/characters/respawn/RespawnController.h"
#include "game/effects/Abilities.h"
#include "logging/Logger.h"

namespace ZR_Core::GameSession {

// Creates the controllers but doesn't start them: GameBegin initialises the battle and scene
// controllers, and Init creates the teams.
BattleSessionBase::BattleSessionBase(base::Ref<const BattleSessionSettings> settings)
    : BattleController(base::Make<::BattleController>()),
      SceneController(Managers::MainManager::CreateSceneController()), BotManager(base::Make<::BotManager>()),
      m_sessionSettings(std::move(settings)) {}

// Defined here because the header only forward-declares BotManager, while this file includes its
// full type.
BattleSessionBase::~BattleSessionBase() = default;

void BattleSessionBase::Log(const std::string& msg) const {
    // typeid(*this) yields the dynamic type, so messages carry the name of the concrete session
    // class.
    BX::Core::Logger::Log(base::TypeName(typeid(*this)) + ". " + msg);
}

// ---- Lifecycle

void BattleSessionBase::Init() {
    const int32_t size = BattleSettings().MaxPlayersPerTeam;
    Team1 = base::Make<Team>(TeamType::Team1, size);
    Team2 = base::Make<Team>(TeamType::Team2, size);
}

void BattleSessionBase::DeInit() {
    // Ends a running battle while the teams still exist. GameEnd clears the flag, so a battle that
    // was already ended, or never began, isn't ended again.
    if (IsGameBegin) GameEnd();
    Team1 = Team2 = nullptr;
}

void BattleSessionBase::GameBegin() {
    // Set first, so that code called during the start already sees a begun battle.
    IsGameBegin = true;
    BattleController->Init();
    BattleController->CharacterManager->StartObjectCollection(
        Method<&BattleSessionBase::OnCharacterRegistered>(this),
        Method<&BattleSessionBase::OnCharacterDeregistered>(this));
    SceneController->Init(*BattleController);
    // Loot is generated only where the battle logic runs, and after both controllers have been
    // initialised.
    if (GameProgram().IsLocalBattleLogic()) Interactive::LootRandomizer::GenerateLoot(*GameProgram().Session());
}

void BattleSessionBase::GameEnd() {
    if (GameProgram().IsLocalBattleLogic()) BotManager->DeInit();
    // Unsubscribes before BattleController->DeInit, while the character manager is still in use.
    // The handlers must be the same pair that GameBegin passed.
    BattleController->CharacterManager->StopObjectCollection(Method<&BattleSessionBase::OnCharacterRegistered>(this),
                                                             Method<&BattleSessionBase::OnCharacterDeregistered>(this));
    BattleController->DeInit();
    SceneController->DeInit();
    IsGameBegin = false;
}

void BattleSessionBase::Tick() {
    switch (m_sessionState) {
    case BattleSessionState::WaitPlayers: return;
    case BattleSessionState::WaitStartBattle: return TickWaitStartBattle();
    case BattleSessionState::Battle:
    // A paused battle still gets Tick, but LateTick skips it.
    case BattleSessionState::BattlePaused: return TickBattle();
    case BattleSessionState::BattleFinishing: return TickBattleFinishing();
    case BattleSessionState::BattleFinished: return TickBattleFinished();
    }
    // Each case returns, so this is reached only by a value that no case names. LateTick logs a
    // warning for such a value instead of throwing.
    throw base::Exception("Unknown session state " + base::ToText(m_sessionState));
}

void BattleSessionBase::LateTick() {
    switch (m_sessionState) {
    case BattleSessionState::WaitPlayers:
    case BattleSessionState::BattlePaused: return;
    case BattleSessionState::WaitStartBattle: return LateTickWaitStartBattle();
    case BattleSessionState::Battle: return LateTickBattle();
    case BattleSessionState::BattleFinishing: return LateTickBattleFinishing();
    case BattleSessionState::BattleFinished: return LateTickBattleFinished();
    }
    BX::Core::Logger::LogWarning("Unknown session state " + base::ToText(m_sessionState));
}

void BattleSessionBase::TickBattle() {
    BattleController->Tick();
    SceneController->Tick();
    // Bots come last, so they decide on a world that has already been updated in this frame. They
    // run only where the battle logic does.
    if (GameProgram().IsLocalBattleLogic()) BotManager->Tick();
}

/// Updates the world even during the countdown.
void BattleSessionBase::TickWaitStartBattle() {
    TickBattle();
    // CurrBattleTime is in seconds and TimeToStartBattle in milliseconds. With 5000, the fight
    // starts in the first tick after 5 s, not at exactly 5 s. The world has been updated by then,
    // so LateTick of the same frame already follows the Battle case.
    if (BattleController->CurrBattleTime() * 1000 >
        static_cast<float>(GameProgram().BattleSettings()->TimeToStartBattle))
        SetSessionState(BattleSessionState::Battle);
}

void BattleSessionBase::LateTickBattle() {
    // The order is the reverse of TickBattle: the scene goes before the battle controller.
    SceneController->LateTick();
    BattleController->LateTick();
}

void BattleSessionBase::SetSessionState(BattleSessionState state) {
    // Stored before the notification, so listeners that read SessionState get the new value. There
    // is no comparison with the old state: setting the same one again repeats the notification
    // and, in a finishing state, the calculation.
    m_sessionState = state;
    OnSessionStateChanged();
}

bool BattleSessionBase::HasJustBegun() const {
    constexpr float StartDuration = 3; // seconds
    // The battle clock starts with the countdown, so the fight begins at this time and not at 0.
    // With 5000 ms, the result is true in the Battle state until the clock reaches 8 s. The state
    // check is needed because the clock is below that limit during the countdown too.
    const float countdown = static_cast<float>(BattleSettings().TimeToStartBattle) / 1000;
    return m_sessionState == BattleSessionState::Battle &&
           BattleController->CurrBattleTime() < countdown + StartDuration;
}

/// Calculates the results first, so that listeners can read them when the battle is decided or over.
void BattleSessionBase::OnSessionStateChanged() {
    if (ZR_Core::Enums::IsAnyFinish(m_sessionState)) {
        // Both profits are calculated before any trophies, and IsDraw is read after both. If the
        // battle passes through more than one finishing state, the results are calculated again in
        // each.
        Team1->CalcProfit(*BattleController, *Team2);
        Team2->CalcProfit(*BattleController, *Team1);
        Team1->CalcTrophies(IsDraw());
        Team2->CalcTrophies(IsDraw());
    }
    EventSessionStateChanged.SafeInvoke(m_sessionState);
}

// ---- Players and teams

void BattleSessionBase::AddSessionInfoPlayer(base::Ref<SessionInfoPlayer> player,
                                             base::Ref<AccountGameplayInfo> gameplayInfo) {
    // Comes first, so a duplicate account fails before a list or a team has changed. This index
    // holds a Ptr to the player, while SessionInfoPlayers holds the Ref.
    SessionInfoPlayersByAccountID.Add(player->AccountID, player.Get()); // throws if the account is already taking part
    SessionInfoPlayers.Add(player);
    gameplayInfo->InitLocketFromLocketDescs();
    // Must be stored before AddPlayerInTeam, which looks it up by account. GiveLocket later reads
    // the locket from the same entry.
    PlayersGameplayInfo.Set(player->AccountID, gameplayInfo);
    AddPlayerInTeam(*player);
    OnAddSessionInfoPlayer(*player);
    // Subclasses have handled the player by now, but the companions follow below: listeners won't
    // find them in SessionInfoAIs yet.
    EventSessionInfoPlayerAdded.SafeInvoke(*player);
    for (const auto& companion : player->AIs()) AddSessionInfoAI(companion);
}

void BattleSessionBase::AddPlayerInTeam(SessionInfoPlayer& player) {
    // TeamUID has to name one of the two teams by now, otherwise GetTeam throws.
    GetTeam(player.TeamUID).AddPlayer(player, *PlayersGameplayInfo[player.AccountID]);
}

void BattleSessionBase::RemovePlayerFromTeam(SessionInfoPlayer& player) {
    // Takes the player out of the team only; the session's lists and the account index keep their
    // entries. TeamUID must still be the one under which the player was added.
    GetTeam(player.TeamUID).RemovePlayer(player);
}

void BattleSessionBase::StartCollectionSessionInfoPlayer(const Handler<SessionInfoPlayer&>& add,
                                                         const Handler<SessionInfoPlayer&>& remove) {
    StartCollecting(SessionInfoPlayers, EventSessionInfoPlayerAdded, EventSessionInfoPlayerRemoved, add, remove);
}

void BattleSessionBase::StopCollectionSessionInfoPlayer(const Handler<SessionInfoPlayer&>& add,
                                                        const Handler<SessionInfoPlayer&>& remove) {
    StopCollecting(SessionInfoPlayers, EventSessionInfoPlayerAdded, EventSessionInfoPlayerRemoved, add, remove);
}

Team& BattleSessionBase::GetTeam(TeamType teamUID) const {
    if (IsTeam1(teamUID)) return *Team1;
    if (IsTeam2(teamUID)) return *Team2;
    throw base::Exception("Unknown team uid " + base::ToText(teamUID));
}

Team& BattleSessionBase::GetTeamByAccount(int32_t accountID) const {
    // Searches by membership instead of TeamUID, so an account that was never put into a team
    // leads to the exception below.
    for (Team* team : {Team1.Get(), Team2.Get()})
        if (team->Players.ContainsKey(accountID)) return *team;
    throw base::Exception("Team has not been found for character.AccountID = " + base::ToText(accountID));
}

Team& BattleSessionBase::GetTeamByCharacter(const CharacterHuman& character) const {
    // Unlike GetTeam, this doesn't throw for an unknown team: whatever isn't Team1 counts as
    // Team2.
    return character.TeamUID() == Team1->TeamUID ? *Team1 : *Team2;
}

Team& BattleSessionBase::GetPlayerTeam() const { return GetTeamByAccount(GetLocalPlayerSessionInfo().AccountID); }

// Compares the team objects themselves, and throws like GetPlayerTeam if there is no local player.
Team& BattleSessionBase::GetEnemyTeam() const { return &GetPlayerTeam() == Team1.Get() ? *Team2 : *Team1; }

AccountGameplayInfo& BattleSessionBase::LocalPlayerGameplayInfo() const {
    return *PlayersGameplayInfo[GetLocalPlayerSessionInfo().AccountID];
}

// ---- Lookups

namespace {

// Scans the list in order and returns the first match, or null. The lookups below that aren't
// keyed by account use it, so their cost grows with the list.
template <class T, class Match> base::Ptr<T> FindFirst(const BXList<base::Ref<T>>& infos, Match match) {
    const auto* found = infos.Find([&](const auto& info) { return match(*info); });
    return found ? found->Get() : nullptr;
}

}

base::Ptr<SessionInfoPlayer> BattleSessionBase::GetSessionInfoPlayerByAccount(int32_t accountID) const {
    // Find returns a pointer to the stored value, hence the extra dereference when the account is
    // known.
    const auto* found = SessionInfoPlayersByAccountID.Find(accountID);
    return found ? *found : nullptr;
}

base::Ptr<SessionInfoPlayer> BattleSessionBase::GetSessionInfoPlayerByCharacter(uint32_t characterUID) const {
    return FindFirst(SessionInfoPlayers, [&](const auto& info) { return info.CharacterUID() == characterUID; });
}

base::Ptr<SessionInfoAI> BattleSessionBase::GetSessionInfoAIByCharacter(uint32_t characterUID) const {
    return FindFirst(SessionInfoAIs, [&](const auto& info) { return info.CharacterUID() == characterUID; });
}

base::Ptr<SessionInfoAI> BattleSessionBase::GetSessionInfoAIByAccountAndIndex(int32_t accountID, int32_t index) const {
    // The account alone isn't enough, because a player can have several companions.
    return FindFirst(SessionInfoAIs,
                     [&](const auto& info) { return info.AccountID == accountID && info.SessionInfoIndex == index; });
}

base::Ptr<SessionInfoPlayer> BattleSessionBase::GetSessionInfoPlayerByConnection(int32_t connectionID) const {
    return FindFirst(SessionInfoPlayers, [&](const auto& info) { return info.ConnectionID == connectionID; });
}

base::Ptr<SessionInfo> BattleSessionBase::GetSessionInfoByCharacter(uint32_t characterUID) const {
    // Companions are searched first, then players. ChangeSoul swaps the character UIDs of the two
    // records, so the answer follows whoever holds the character now.
    if (const auto info = GetSessionInfoAIByCharacter(characterUID)) return info;
    return GetSessionInfoPlayerByCharacter(characterUID);
}

bool BattleSessionBase::IsLocalSessionInfo(const SessionInfo& sessionInfo) const {
    // Goes through the account, so a companion's record counts as local if its account belongs to
    // the local player.
    const auto player = GetSessionInfoPlayerByAccount(sessionInfo.AccountID);
    return player && player->ConnectionID == LocalIDOnServer;
}

SessionInfoPlayer& BattleSessionBase::GetLocalPlayerSessionInfo() const {
    if (const auto player = GetSessionInfoPlayerByConnection(LocalIDOnServer)) return *player;
    throw base::Exception("Session info for player not found");
}

base::Ptr<CharacterHuman> BattleSessionBase::GetLocalPlayer() const {
    // Null means that the local player has no character at the moment. A missing session record
    // makes this throw instead.
    return GetPlayerByAccountID(GetLocalPlayerSessionInfo().AccountID);
}

base::Ptr<CharacterHuman> BattleSessionBase::GetPlayerByAccountID(int32_t accountID) const {
    return FindFirst(BattleController->CharacterManager->Objects,
                     [&](const auto& human) { return human.IsPlayer() && human.AccountID() == accountID; });
}

int32_t BattleSessionBase::AccountID() const { return GetLocalPlayerSessionInfo().AccountID; }

SessionInfoPlayer::State BattleSessionBase::LocalPlayerSessionState() const {
    return GetLocalPlayerSessionInfo().CurrentState();
}

void BattleSessionBase::SetLocalPlayerSessionState(SessionInfoPlayer::State state) {
    GetLocalPlayerSessionInfo().SetCurrentState(state);
}

// ---- Character commands

bool BattleSessionBase::CanSetTarget(const CharacterHuman& character) const {
    // Looks at the character alone, so it can be asked before a target is known. The overload
    // below adds the checks of the target.
    return !character.Locomotion().IsIntercatWithSomeThing() && !character.Locomotion().ModeNormal->ForceAutoAttack() &&
           !character.Dead();
}

bool BattleSessionBase::CanSetTarget(const CharacterHuman& character, base::Ptr<const ITarget> target) const {
    // The null check has to come before IsValid.
    if (!CanSetTarget(character) || !target || !target->IsValid()) return false;
    if (const auto* victim = dynamic_cast<const Character*>(target.Get())) return !victim->Dead();
    // A door also depends on the scenario, which decides whether this team can rob buildings.
    // Other targets that aren't characters need no more than IsValid.
    if (dynamic_cast<const RobDoorTarget*>(target.Get()))
        return SceneController->ScenarioManager()->CanRobBuildings(character.TeamUID());
    return true;
}

void BattleSessionBase::SetTarget(CharacterHuman& character, const base::Ref<ITarget>& target, bool runToTarget,
                                  Vector3f targetPoint) {
    auto& mode = *character.Locomotion().ModeNormal;
    // The point counts as well as the target: the same target with another point is locked anew.
    // An exact repeat doesn't lock again, and is passed on only for a player who isn't controlled
    // by AI.
    if (target != character.Target() || targetPoint != character.TargetPoint)
        BattleController->LockManager->Lock(character, target, targetPoint, runToTarget);
    else if (character.IsPlayer() && !character.IsControlledByAI())
        mode.OnLockOnSameTarget();
    // Outside the branches above, so repeating a selection can still start the run.
    if (runToTarget) mode.RunToTarget(/*run*/ true);
}

void BattleSessionBase::AutoUnLock(Character& character) { BattleController->LockManager->TryUnLock(character); }

void BattleSessionBase::BeginProcessInteract(CharacterHuman& human, InteractiveObject& interactiveObject) {
    interactiveObject.BeginProcessInteract(human);
}

void BattleSessionBase::EndProcessInteract(CharacterHuman& human, InteractiveObject& interactiveObject,
                                           bool isSuccess) {
    // The end is reported to the character's locomotion, whereas the beginning goes to the
    // interactive object.
    human.Locomotion().ModeNormal->OnEndProcessInteract(interactiveObject, isSuccess);
}

void BattleSessionBase::MoveToRobBuilding(CharacterHuman& robCharacter, RobBuilding& robBuilding) {
    // Locks first, so the door is the target by the time the run starts. This doesn't ask
    // CanSetTarget; that is up to the caller.
    BattleController->LockManager->Lock(robCharacter, base::Make<RobDoorTarget>(robBuilding));
    robCharacter.Locomotion().ModeNormal->RunToTarget(/*run*/ true);
}

void BattleSessionBase::ActivateAbility(CharacterHuman& character, IAbility& ability) {
    ability.Activate({ability.EffectDesc(), character, ability.AbilityType()});
}

void BattleSessionBase::GamepadLockMode(CharacterHuman& character, bool lockModeActive) {
    // If aiming ends during an interaction, the target stays.
    const bool mayUnlock = lockModeActive || !character.Locomotion().IsIntercatWithSomeThing();
    // Beginning to aim releases the target even during an interaction.
    if (mayUnlock && character.Target()) BattleController->LockManager->UnLock(character, /*resetRunToTarget*/ true);
    // Changes even if the target was kept.
    character.Locomotion().ModeNormal->GamepadLockActive = lockModeActive;
}

void BattleSessionBase::DeregisterCharacter(CharacterHuman& character, bool forceDespawn) {
    // Both flags are set before the character leaves, so handlers called by the deregistration can
    // read them. NeedDeregister also makes IsCharacterValidToChangeSoul refuse this character.
    character.NeedDeregister = true;
    character.ForcedDespawn = forceDespawn;
    BattleController->CharacterManager->DeregisterImmediate(character);
}

/// A projectile covers RotateDistance in FlyTime.
float BattleSessionBase::CalculateProjectileFlyTime(Vector3f target, Vector3f source, float flyTimeModifier) const {
    const BattleSettingsDesc& settings = *GameProgram().BattleSettings();
    // Time grows linearly with distance. With RotateDistance 10, FlyTime 0.5 and modifier 1, a
    // throw over 20 takes 20 / 10 * 0.5 = 1 s, and one onto the source itself takes 0.
    // RotateDistance must not be 0.
    return Vector3f::Distance(target, source) / settings.RotateDistance * settings.FlyTime * flyTimeModifier;
}

// ---- Characters joining and leaving

void BattleSessionBase::OnCharacterRegistered(CharacterHuman& character) {
    // Must be matched by the removal in OnCharacterDeregistered.
    character.EventChangeSoul += Method<&BattleSessionBase::OnChangeSoul>(this);
    OnHumanRegistered(character);
}

void BattleSessionBase::OnCharacterDeregistered(CharacterHuman& character) {
    character.EventChangeSoul -= Method<&BattleSessionBase::OnChangeSoul>(this);
    OnHumanDeregistered(character);
}

/// The glyphs of a player are bound to the character that the player controls.
void BattleSessionBase::GiveLocket(const Character& character, base::Ptr<CharacterHuman> owner) const {
    if (!character.IsPlayer()) return;
    // The account must have joined through AddSessionInfoPlayer, which stores the entry read here.
    for (const auto& glyph : PlayersGameplayInfo[character.AccountID()]->Locket) {
        // Places in the locket can be empty.
        if (!glyph) continue;
        // The old binding goes first, because after a soul change the glyph may still belong to
        // the previous body. With a null owner, the work ends here.
        glyph->RemoveOwner();
        if (owner) glyph->SetOwner(*owner);
    }
}

// An override that doesn't call this version leaves the glyphs unbound.
void BattleSessionBase::OnHumanRegistered(CharacterHuman& human) { GiveLocket(human, &human); }
void BattleSessionBase::OnHumanDeregistered(CharacterHuman& human) { GiveLocket(human, nullptr); }
void BattleSessionBase::OnChangeSoul(Character& character, bool) {
    // The cast holds because this handler is attached only to CharacterHuman objects, in
    // OnCharacterRegistered.
    GiveLocket(character, static_cast<CharacterHuman*>(&character));
}

void BattleSessionBase::PrespawnPlayers(
    const std::function<void(SessionInfoPlayer&, DrakarCharacter&, int32_t slot)>& respawnAction) {
    if (!BattleSettings().SpawnAutomatically) return;
    const auto hasNoHero = [](const auto& companion) {
        return companion->CurrentGameState == SessionInfo::GameState::Equip;
    };
    for (const auto& player : SessionInfoPlayers) {
        if (player->IsBot()) continue;
        const auto drakar = BattleController->DrakarManager->GetCharacterDrakar(player->AccountID);
        const auto isWaiting = [](const auto& hero) { return hero->State() == DrakarCharacterState::Wait; };
        // All three conditions are checked again on each pass, so respawnAction must use up a
        // companion without a hero, a slot or a waiting character, or the loop won't end. With
        // three such companions, two free slots and five waiting characters, it runs twice.
        while (std::ranges::any_of(player->AIs(), hasNoHero) && IsAnyRespawnSlotAvailable(player->AccountID) &&
               std::ranges::any_of(drakar->Characters, isWaiting))
            respawnAction(*player, RespawnControllerServer::GetRandomDrakarCharacter(*player),
                          GetFreeRespawnSlot(player->AccountID));
    }
}

}
