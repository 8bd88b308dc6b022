/*
 * Builds a complete local battle on a flat field and drives it step by step. The constructor
 * installs the global hooks, loads the balance, creates the session and connects its managers; the
 * destructor undoes the managers' setup in reverse order. Characters enter through MakeRespawnData
 * and Spawn, or through Add, which also registers a player. Run then advances the clock and ticks
 * the managers in a fixed order.
 */
#include "game/battle/Fight.h"

#include "base/File.h"
#include "game/data/kinds/Arenas.h"
#include "game/effects/fatality/FatalityController.h"

using ZR_Core::Managers::BalanceManager;

Fight::Fight(std::optional<ZR_Core::BattleModsArenaDesc> mods) {
    BX::Core::SingletonManual<IMainManager>::SetInstance(this);
    ResetTime(Step);
    ZR_Core::Managers::MainManager::CreateSceneController = [] { return base::Make<FlatScene>(); };
    // Gives a new character a body and an agent that follows this body. The character receives
    // plain pointers, while the vectors own the objects until the fight ends.
    m_subscriptions.Add(Character::CreateControllerFunc, [this](Character& character, CharacterRespawnData& data) {
        m_bodies.push_back(std::make_unique<FlatBody>(Ground, data.Position, Quaternion::LookRotation(data.TargetDir)));
        m_agents.push_back(std::make_unique<FlatAgent>(*m_bodies.back()));
        character.CharacterController = m_bodies.back().get();
        character.NavMeshAgent = m_agents.back().get();
    });
    // No obstacle stops a melee hit here, not even the wall of the ground or scenario.
    Character::RaycastMeleeHitLineOfSight = [](const Character&, const ITarget&) { return true; };

    std::map<std::string, std::string> balance;
    // These files hold the game's real rules, so changing them can change the expected fights.
    // Files not in this list get the defaults of TestBalance.
    for (const char* file :
         {"battle_settings", "general_settings", "characters", "abilities", "glyphs_balance_desc", "drakkar_heads",
          "drakkars", "character_levels", "league", "level_goods", "rob_buildings", "robbery_type_chances"})
        balance[file] = base::ReadTextFile("content/balance/" + std::string(file) + ".json");
    const BalanceManager& rules = m_balance.Load(balance);
    m_session = base::Make<FieldSession>(base::Make<ZR_Core::BattleSessionSettings>(
        rules.BattleSettings[ArenaType::Breendalen], BattleMode::RealtimeMultiplayer, std::move(mods)));

    m_session->Init();
    ::BattleController& battle = Battle();
    battle.FatalityController->Init(battle);
    battle.WeaponManager->Init();
    battle.CharacterManager->Init();
    battle.ThrowingManager->Init(battle);
    battle.LockManager->Init();
    battle.CharacterEffectManager->Init();
    battle.CharacterManager->EventNeedDeregister +=
        [this](CharacterHuman& human, bool forced) { m_session->DeregisterCharacter(human, forced); };
    battle.CharacterManager->EventObjectRegistered += [this](CharacterHuman& human) { human.SetListener(*m_session); };
    battle.LockManager->EventMPAutoUnLock += [this](Character& character) {
        // The flag is read when the event occurs, not when the handler is added, so a test can
        // still set IsRemote after construction. With a remote host, the session must not decide
        // on its own.
        if (!IsRemote) m_session->AutoUnLock(character);
    };
    battle.CharacterEffectManager->EventObjectRegistered += [this](CharacterEffect& effect) {
        if (!IsRemote) effect.SetListener(*m_session);
    };
}

Fight::~Fight() {
    ::BattleController& battle = Battle();
    // This is the exact reverse of the Init order. The session goes next, while the main manager
    // instance is still set.
    battle.CharacterEffectManager->DeInit();
    battle.LockManager->DeInit();
    battle.ThrowingManager->DeInit();
    battle.CharacterManager->DeInit();
    battle.WeaponManager->DeInit();
    battle.FatalityController->DeInit();
    m_session = nullptr;
    BX::Core::SingletonManual<IMainManager>::SetInstance(nullptr);
}

CharacterHuman& Fight::Add(CharacterViewType type, TeamType team, Vector3f position, Vector3f direction, float damage) {
    CharacterRespawnData data = MakeRespawnData(type, team, position, direction, damage);
    // The count is taken before this player is added: with an empty list the ID is 10000, with one
    // entry 10001.
    data.AccountID = 10000 + m_session->SessionInfoPlayers.Count(); // lower IDs belong to bots
    data.ControlType = CharacterControlType::RemotePlayer;
    const auto player = base::Make<SessionInfoPlayer>(false, data.AccountID, team, /*maxSlots*/ 1);
    player->ConnectionID = data.AccountID;
    player->SetCharacterUID(data.UID);
    // The session knows the player and the character's UID before the character itself is created.
    m_session->AddSessionInfoPlayer(player, base::Make<ZR_Core::AccountGameplayInfo>());
    return Spawn(data);
}

CharacterRespawnData Fight::MakeRespawnData(CharacterViewType type, TeamType team, Vector3f position,
                                            Vector3f direction, float damage) const {
    const auto balance = BalanceManager::Instance().GetCharacterBalance(type);
    CharacterRespawnData data;
    // Although the method is const, it reserves a UID in the battle, so use the result for one
    // character only.
    data.UID = Battle().TargetController->ReserveTargetUID();
    data.TeamUID = team;
    data.ViewType = type;
    data.Alive = true;
    data.Position = position;
    data.TargetDir = direction;
    data.BaseHealth = data.CurrentHealth = 1000;
    data.TotalDamage = damage;
    data.RightWeaponInfo.WeaponType = balance->RightWeaponType;
    data.LeftWeaponInfo.WeaponType = balance->LeftWeaponType;
    return data;
}

CharacterHuman& Fight::Spawn(CharacterRespawnData& data) {
    CharacterHuman& human = *Battle().CharacterManager->Create(data);
    human.ApplyRespawnData(data);
    return human;
}

void Fight::Run(float seconds) {
    // The half step absorbs rounding errors in the summed time. Run(0.1) from 0 ends at about
    // 0.092: the fifth step reaches 0.083 and continues, the sixth reaches 0.1 and stops.
    for (const float end = Now + seconds - Step / 2; Now < end;) {
        // The time advances first, so the managers see the new time in their ticks. LateTick comes
        // after the ticks of all managers.
        NextStep();
        ::BattleController& battle = Battle();
        battle.CharacterManager->Tick();
        battle.WeaponManager->Tick();
        battle.CharacterEffectManager->Tick();
        battle.ThrowingManager->Tick();
        battle.LockManager->Tick();
        battle.CharacterManager->LateTick();
    }
}
