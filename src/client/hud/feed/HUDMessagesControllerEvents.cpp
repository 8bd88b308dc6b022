#include "app/assets/AssetPathProvider.h"
#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/texts/StringUtils.h"
#include "app/texts/TextProvider.h"
#include "app/utils/Assert.h"
#include "client/battle/LocalHeroTracker.h"
#include "client/hud/feed/HUDMessagesController.h"
#include "core/events/ViewSubscriptions.h"
#include "core/utils/RandomUtils.h"
#include "engine/routine/VisualRoutine.h"
#include "engine/text/MarkedText.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/TargetController.h"
#include "game/battle/world/Drakar.h"
#include "game/battle/world/Fires.h"
#include "game/battle/world/Grail.h"
#include "game/battle/world/Keys.h"
#include "game/battle/world/ThorHammer.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/effects/CharacterEffect.h"

// Translates events of the battle into messages of the feed.

using BX::Core::RandomUtils;
using BX::Core::Engine::Assert;
using ZR_Client::Utils::StringUtils;
using ZR_Core::Managers::BalanceManager;
using Type = HUDMessageType;

namespace {

bool IsLocalAccount(const Character& character) { return character.AccountID() == LocalPlayerInfo().AccountID; }
const ZR_Core::TabScoreValues& Scores() { return ZR_Core::Controllers::ScoreItem::ActionScoreValues(); }

int32_t WithBonus(const Character& actor, int32_t score) {
    return score + ScoreController::CalculateBonusScore(&actor, score, /*isBaseModifier*/ true);
}

bool HasHammer(const base::Ptr<const Character>& character) {
    return character && character->HasEffect(CharacterEffectType::ThorHammerAura);
}
/// The hammer also strengthens the companions of the hero who carries it. If a companion carries it, it also
/// strengthens the player's hero.
bool KillsWithHammer(const Character& killer) {
    if (HasHammer(&killer)) return true;
    const auto player = Session().GetSessionInfoPlayerByAccount(killer.AccountID());
    const auto holdsHammer = [](const SessionInfo& info) {
        return info.CharacterValid() && HasHammer(Battle().CharacterManager->TryGetCharacterHuman(info.CharacterUID()));
    };
    if (!player || !killer.IsPlayerOrCompanion()) return false;
    return killer.IsPlayerAI()
               ? holdsHammer(*player)
               : std::ranges::any_of(player->AIs(), [&](const auto& companion) { return holdsHammer(*companion); });
}

std::string TrailOf(const Character& character) {
    return HasHammer(&character) ? "effect_score_trail_thor_hammer_kill" : "effect_score_trail";
}

std::optional<ZR_Core::PlayerAvatarDesc> AvatarOf(int32_t accountId) {
    const auto* info = Session().PlayersGameplayInfo.Find(accountId);
    return info ? std::optional((*info)->Avatar) : std::nullopt;
}
void SetLeftPicture(HUDMessageArgs& args, const Character& character) {
    if (character.IsPlayer())
        args.LeftAvatar = AvatarOf(character.AccountID());
    else
        args.LeftSprite = AssetPathProvider::CharacterLogIcon(character.ViewType);
}

/// Shows the valor in the counter that adds up several kills, and not in the message.
void AddCounterValor(HUDMessageArgs& args, const Character& earner, int32_t valor) {
    args.UseIndependentValorContainer = true;
    args.ReceivedValor = valor;
    args.TrailEffectName = TrailOf(earner);
}

}

// ---- Names

std::string HUDMessagesController::GetActorNameColoredSdfText(const Character& character) const {
    if (!character.IsNPC()) return GetAccountNameColored(character.AccountID());
    return StringUtils::GetStringColorRepresentationSdfText(m_npcColor) + TextProvider::GetNPC(character.ViewType) +
           "</color>";
}

std::string HUDMessagesController::GetAccountNameColored(int32_t accountId) const {
    const auto player = Session().GetSessionInfoPlayerByAccount(accountId);
    if (!player) return "";
    const std::string name = engine::ParsedText::Escape(player->Name());
    const bool isFriend = IsLocalTeam(player->TeamUID);
    if (player->IsBattlePassPremium)
        return std::string("<font=\"Roboto-Regular SDF_Default\" material=\"Roboto-Regular SDF-Premium-") +
               (isFriend ? "Ally" : "Enemy") + "\"><gradient=\"BattlePassPremiumGradient\">" + name +
               "</gradient></font>";
    return StringUtils::GetStringColorRepresentationSdfText(isFriend ? m_friendlyTeamColor : m_enemyTeamColor) + name +
           "</color>";
}

// ---- Subscriptions

void HUDMessagesController::StartReceiveBattleEvents() {
    const auto subscribe = [this](auto& event, auto handler) { m_battleSubscriptions.Add(event, std::move(handler)); };
    m_characters.Start(*Battle().CharacterManager, [this](CharacterHuman& character, ViewSubscriptions& subscriptions) {
        SubscribeToCharacter(character, subscriptions);
    });
    m_objects.Start(*Battle().InteractivObjectManager,
                    [this](InteractiveObject& object, ViewSubscriptions& subscriptions) {
                        SubscribeToObject(object, subscriptions);
                    });
    m_drakkars.Start(*Battle().DrakarManager, [this](Drakar& drakkar, ViewSubscriptions& subscriptions) {
        subscriptions.Add(drakkar.EventBreak, Method<&HUDMessagesController::OnDrakkarBroken>(this));
    });
    subscribe(Battle().CharacterManager->EventCharacterDead, Method<&HUDMessagesController::ShowStreaks>(this));
    SessionController& session = *Session().SessionController;
    subscribe(session.EventCharacterSurrenderChange, Method<&HUDMessagesController::OnSurrenderChanged>(this));
    subscribe(Battle().RobBuildingController->EventRobbingHouseEnter,
              Method<&HUDMessagesController::OnRobbingHouseEnter>(this));
    subscribe(Battle().ScoreController->EventDominationTriggered, Method<&HUDMessagesController::OnDomination>(this));
    subscribe(Battle().LootController->EventCharacterDroppedSilverOnDead,
              Method<&HUDMessagesController::OnCharacterDroppedSilverOnDead>(this));
    subscribe(session.EventTeamWin, Method<&HUDMessagesController::OnTeamWin>(this));
    subscribe(session.EventChangeWaitSurrender, Method<&HUDMessagesController::OnWaitSurrenderChanged>(this));
    if (session.TeamToSurrender)
        OnWaitSurrenderChanged(session.TeamToSurrender->TeamUID, /*isWaiting*/ true); // the player has joined late
    InteractivObjectManagerExtensions::EventOpenAllGates += ViewMethod<&HUDMessagesController::OnAllGatesOpened>(this);
    m_isStartedReceiveBattlleEvents = true;
}

void HUDMessagesController::StopReceiveBattleEvents() {
    if (!std::exchange(m_isStartedReceiveBattlleEvents, false)) return;
    m_battleSubscriptions.Clear();
    m_characters.Stop();
    m_objects.Stop();
    m_drakkars.Stop();
    InteractivObjectManagerExtensions::EventOpenAllGates -= ViewMethod<&HUDMessagesController::OnAllGatesOpened>(this);
}

void HUDMessagesController::SubscribeToCharacter(CharacterHuman& character, ViewSubscriptions& subscriptions) {
    subscriptions.Add(character.EventCharacterKilled, Method<&HUDMessagesController::OnCharacterKilled>(this));
    subscriptions.Add(character.EventKeyGateOpened, [this](Character& opener, Key&, KeyGate&) {
        ShowAchievement(Type::PlayerOpensGate, opener, Scores().GateOpening);
    });
    subscriptions.Add(character.EventLootObjectCollected, Method<&HUDMessagesController::OnLootCollected>(this));
    subscriptions.Add(character.EventRobbedBuilding, Method<&HUDMessagesController::OnBuildingRobbed>(this));
    subscriptions.Add(character.EventBeforeDetachWeapon, [this](CharacterHuman& bearer, Weapon& weapon) {
        // A torch is also detached when its bearer throws it, puts it down or dies.
        const bool isStruck = bearer.ReceivePunch.m_valid && !bearer.Dead();
        if (weapon.IsTorch() && isStruck && &bearer == Session().GetLocalPlayer().Get())
            ShowMessage(Type::PlayerLostTorch, base::Make<HUDMessageArgs>());
    });
    subscriptions.Add(character.EventCharacterEffectChanged,
                      [this](Punchable& owner, CharacterEffect& effect, bool isAdded) {
                          OnEffectChanged(dynamic_cast<Character&>(owner), effect, isAdded);
                      });
}

void HUDMessagesController::SubscribeToObject(InteractiveObject& object, ViewSubscriptions& subscriptions) {
    if (auto* grail = dynamic_cast<Grail*>(&object))
        subscriptions.Add(grail->EventChangeStatus, Method<&HUDMessagesController::OnGrailChanged>(this));
    else if (auto* fireplace = dynamic_cast<Fireplace*>(&object))
        subscriptions.Add(fireplace->EventFireplaceIgnited, [this](CharacterHuman& igniter) {
            ShowAchievement(Type::PlayerFiresFireplace, igniter, Scores().FireplaceFiring);
        });
    else if (dynamic_cast<ThorHammer*>(&object) && object.ScenarioInteractivePointId < uint32_t(INT32_MAX))
        // Not for a dropped hammer, which has no interactive point.
        ShowMessage(Type::ThorHammerAppeared, base::Make<HUDMessageArgs>());
}

// ---- Kills

void HUDMessagesController::OnCharacterKilled(Character& victim, Character& killer, const PunchInfo& punch) {
    if (!victim.IsNPC() && victim.AccountID() == killer.AccountID()) return OnSuicide(victim, punch);
    // The death of the local player's hero is reported together with the silver that is lost.
    if (base::Ptr<const Character>(&victim) == Session().GetLocalPlayer()) return;
    ActionType action = ActionType::KillPlayer;
    int32_t score = 0;
    if (killer.IsNPC() && victim.IsNPC()) return;
    if (!killer.IsNPC()) ScoreItem::GetActionTypeAndScoreForKill(killer, victim, action, score);
    if (ScoreController::IsServerActionOnly(action)) return; // OnScoringActionHappened shows it
    score = WithBonus(killer, score);
    ShowKill(victim, killer, action == ActionType::KillPlayer, score);
    ShowAssist(victim, killer, score);
}

void HUDMessagesController::OnSuicide(Character& victim, const PunchInfo& punch) {
    if (punch.m_type != PunchType::Valhalla && punch.m_type != PunchType::OverhealthBleeding) return;
    const auto args = base::Make<HUDMessageArgs>();
    args->MessageArgs = {GetActorNameColoredSdfText(victim), ""};
    args->LeftAvatar = AvatarOf(victim.AccountID());
    args->RightSprite = AssetPathProvider::CharacterLogIcon(victim.ViewType);
    ShowMessage(punch.m_type == PunchType::Valhalla ? Type::CommittedValhallaSuicide : Type::BerserkerCommittedSuicide,
                args);
}

base::Ref<HUDMessageArgs> HUDMessagesController::KillArgs(Character& victim, Character& killer, Args args) const {
    args->MessageArgs = {GetActorNameColoredSdfText(killer), GetActorNameColoredSdfText(victim)};
    SetLeftPicture(*args, killer);
    return args;
}

/// All players see who has killed a player or a companion (`isPlayerKill`). Other kills are only shown to the killer's
/// player.
void HUDMessagesController::ShowKill(Character& victim, Character& killer, bool isPlayerKill, int32_t score) {
    if (!isPlayerKill && !IsLocalAccount(killer)) return;
    const Args args = KillArgs(victim, killer, base::Make<HUDMessageArgs>());
    if (isPlayerKill)
        args->RightAvatar = AvatarOf(victim.AccountID());
    else
        args->RightSprite = AssetPathProvider::CharacterLogIcon(victim.ViewType);
    if (IsLocalAccount(killer)) AddCounterValor(*args, killer, score);
    ShowMessage(KillType(isPlayerKill, killer), args);
}

HUDMessageType HUDMessagesController::KillType(bool isPlayerKill, const Character& killer) {
    const bool withHammer = KillsWithHammer(killer);
    if (isPlayerKill) return withHammer ? Type::PlayerKilledWithThorhammer : Type::PlayerKilled;
    return withHammer ? Type::CharacterKilledWithThorhammer : Type::CharacterKilled;
}

/// The helper is a hero of the local player whose effect on the killer earns a part of the score. The text names the
/// helper and the victim, but the picture shows the killer: as an avatar if the helper is the hero whom the player
/// controls, and otherwise as an icon.
void HUDMessagesController::ShowAssist(Character& victim, Character& killer, int32_t score) {
    const auto helper =
        killer.MayAssistTarget(LocalPlayerInfo().AccountID, score); // reduces the score to the helper's part
    if (!helper) return;
    const auto args = base::Make<HUDMessageArgs>();
    args->MessageArgs = {GetActorNameColoredSdfText(*helper), GetActorNameColoredSdfText(victim)};
    AddCounterValor(*args, *helper, score);
    if (helper->IsPlayer())
        args->LeftAvatar = AvatarOf(killer.AccountID());
    else
        args->LeftSprite = AssetPathProvider::CharacterLogIcon(killer.ViewType);
    ShowMessage(Type::CharacterAssistedInKill, args);
}

/// Called after the battle log has counted the death.
void HUDMessagesController::ShowStreaks(Character& victim, const PunchInfo& punch) {
    if (!punch.m_enemy || (!victim.IsNPC() && victim.AccountID() == punch.m_enemy->AccountID())) return;
    Character& killer = *punch.m_enemy;
    const auto& logs = Battle().CharacterLogController->AccountLogs();
    const auto show = [&](Type type, Character& hero) {
        const auto args = base::Make<HUDMessageArgs>();
        args->MessageArgs = {GetActorNameColoredSdfText(hero)};
        args->LeftAvatar = AvatarOf(hero.AccountID());
        ShowMessage(type, args);
    };
    const auto* killerLog = killer.IsPlayer() ? logs.Find(killer.AccountID()) : nullptr;
    if (killerLog && victim.IsPlayerOrCompanion() && killerLog->KillsWithoutDeath >= m_minKillStreakKills)
        show(Type::PlayerPerformsKillstreak, killer);
    if (!victim.IsPlayer()) return;
    if (killerLog && killerLog->LastKillerAccountID == victim.AccountID()) {
        const Args args = KillArgs(victim, killer, base::Make<HUDMessageArgs>());
        args->RightAvatar = AvatarOf(victim.AccountID());
        ShowMessage(Type::PlayerAvenged, args);
    }
    const auto* victimLog = logs.Find(victim.AccountID());
    if (victimLog && victimLog->DeathsWithoutKill >= m_minDeathStreakDeaths)
        show(Type::PlayerPerformsDeathstreak, victim);
}

void HUDMessagesController::OnCharacterDroppedSilverOnDead(Character& victim, const PunchInfo& punch, int32_t silver) {
    if (base::Ptr<const Character>(&victim) != Session().GetLocalPlayer()) return;
    if (!punch.m_enemy || punch.m_enemy == &victim) return;
    if (!victim.IsPlayerOrCompanion()) return;
    const auto resources = base::Make<HUDMessageWithResourceIconArgs>();
    if (silver >= 1) resources->SilverCount = -silver;
    const Args args = KillArgs(victim, *punch.m_enemy, resources);
    if (victim.IsPlayer())
        args->RightAvatar = AvatarOf(victim.AccountID());
    else
        args->RightSprite = AssetPathProvider::CharacterLogIcon(victim.ViewType);
    ShowMessage(KillType(victim.IsPlayer(), *punch.m_enemy), args);
}

void HUDMessagesController::OnScoringActionHappened(int32_t score, Character& actor, const base::Ptr<Character>& target,
                                                    ActionType type) {
    if (type != ActionType::DrakkarProtected || !target) return;
    const Args args = KillArgs(*target, actor, base::Make<HUDMessageArgs>());
    args->RightAvatar = AvatarOf(target->AccountID());
    if (IsLocalAccount(actor)) AddCounterValor(*args, actor, score);
    ShowMessage(Type::DrakkarProtected, args);
}

// ---- Keys, gates, fires and treasures

void HUDMessagesController::ShowAchievement(HUDMessageType type, Character& actor, int32_t score) {
    ShowAchievement(type, actor, score, base::Make<HUDMessageArgs>());
}
void HUDMessagesController::ShowAchievement(HUDMessageType type, Character& actor, int32_t score, Args args) {
    args->MessageArgs = {GetActorNameColoredSdfText(actor)};
    args->LeftAvatar = AvatarOf(actor.AccountID());
    if (score > 0 && IsLocalAccount(actor)) {
        args->ReceivedValor = WithBonus(actor, score);
        args->TrailEffectName = TrailOf(actor);
    }
    ShowMessage(type, std::move(args));
}

void HUDMessagesController::OnLootCollected(Character& collector, LootObject& loot) {
    if (!IsLocalAccount(collector)) return;
    const auto args = base::Make<HUDMessageWithResourceIconArgs>();
    args->GoldCount = loot.GoldCount;
    args->SilverCount = loot.SilverCount;
    args->MaterialCount = SumOf(loot.Materials);
    args->RuneCount = SumOf(loot.Runes);
    ShowAchievement(Type::PlayerCollectedCoins, collector, 0, args);
}

void HUDMessagesController::OnBuildingRobbed(Character& robber, RobBuilding& building) {
    if (IsLocalAccount(robber) && building.RobbingEvent && building.RobbingEvent->IsKeyPresented)
        ShowAchievement(Type::PlayerFindsKey, robber, Scores().FindingKey);
}

void HUDMessagesController::OnGrailChanged(Grail& grail) {
    if (grail.CurrentState != Grail::State::GrailReceive) return;
    const auto carrier = Battle().CharacterManager->TryGetCharacterHuman(grail.CharacterUID);
    if (!carrier) return;
    const auto args = base::Make<HUDMessageWithResourceIconArgs>();
    args->GoldCount = grail.GoldCount;
    args->SilverCount = grail.SilverCount;
    ShowAchievement(Type::PlayerTakeGrail, *carrier, Scores().FindingGrail, args);
}

void HUDMessagesController::OnEffectChanged(Character& character, CharacterEffect& effect, bool isAdded) {
    if (effect.CharacterEffectType() == CharacterEffectType::ThorHammerAura)
        ShowAchievement(isAdded ? Type::PlayerPickUpThorHammer : Type::PlayerDropThorHammer, character, 0);
}

/// Shows the message only once, even if the gates open again.
void HUDMessagesController::OnAllGatesOpened() {
    InteractivObjectManagerExtensions::EventOpenAllGates -= ViewMethod<&HUDMessagesController::OnAllGatesOpened>(this);
    ShowMessage(Type::TimerOpenGate, base::Make<HUDMessageArgs>());
}

void HUDMessagesController::OnDrakkarBroken(Drakar& drakkar, const PunchInfo& punch, bool isSynced) {
    if (isSynced) return; // the ship burned before the player joined
    const auto args = base::Make<HUDMessageDrakkarBurnedArgs>();
    args->MessageArgs = {GetAccountNameColored(punch.m_enemyAccountID), GetAccountNameColored(drakkar.AccountID)};
    args->LeftAvatar = AvatarOf(punch.m_enemyAccountID);
    args->IsPlayerBurned = punch.m_enemyAccountID == LocalPlayerInfo().AccountID;
    if (args->IsPlayerBurned) {
        args->ReceivedValor = Scores().DrakarDestruction;
        const auto hero = Session().GetLocalPlayer();
        args->TrailEffectName = hero ? TrailOf(*hero) : "effect_score_trail";
    }
    const bool isOwn = drakkar.AccountID == LocalPlayerInfo().AccountID;
    ShowMessage(isOwn                           ? Type::PlayerDrakkarBurned
                : IsLocalTeam(drakkar.TeamType) ? Type::FriendlyDrakkarBurned
                                                : Type::EnemyDrakkarBurned,
                args);
}

// ---- Robberies

/// Shows the loot while the robber is still in the building.
void HUDMessagesController::OnRobbingHouseEnter(RobBuilding& building) {
    if (building.Character && building.Character->AccountID() == Profile::Instance().AuthenticationSettings.PlayerID)
        Panel()->StartRoutine(engine::VisualRoutine(
            ShowDelayedRobbery(base::Ref(&building), base::Ref<CharacterHuman>(building.Character.Get()))));
}

engine::Routine<> HUDMessagesController::ShowDelayedRobbery(base::Ref<RobBuilding> building,
                                                            base::Ref<CharacterHuman> robber) {
    const auto& settings = Rules();
    const int32_t percent = RandomUtils::GetRandomNumber(settings.MinRobbingProgressLootAppearenceTime,
                                                         settings.MaxRobbingProgressLootAppearenceTime + 1);
    co_await engine::Seconds(building->RobbingTime * float(percent) / 100);
    if (!IsInited() || !m_isStartedReceiveBattlleEvents) co_return; // the battle has ended

    const auto args = base::Make<HUDMessageOnBuildingRobbedArgs>();
    args->LeftAvatar = AvatarOf(robber->AccountID());
    args->ReceivedValor = WithBonus(*robber, Scores().RobBuilding);
    args->TrailEffectName = TrailOf(*robber);
    if (const auto* loot = dynamic_cast<const ZR_Core::Rob::LootRobbingEvent*>(building->RobbingEvent.Get()))
        args->RobbedGoods = GoodsOf(*loot, robber->AccountID());
    ShowMessage(Type::PlayerRobsBuilding, args);
}

BXDictionary<RobbedGoodType, RobbedGoodAmount>
HUDMessagesController::GoodsOf(const ZR_Core::Rob::LootRobbingEvent& loot, int32_t accountId) {
    const auto& availability = Session().PlayersGameplayInfo[accountId]->BuildingAvailability;
    const auto isAvailable = [&](VillageBuildingType building) {
        const bool* found = availability.Find(int32_t(building));
        return !found || *found;
    };
    BXDictionary<RobbedGoodType, RobbedGoodAmount> goods;
    const auto add = [&](RobbedGoodType type, int32_t count, int32_t bonus) {
        goods.Add(type, {count - bonus, bonus});
    };
    if (loot.SilverCount != 0) add(RobbedGoodType::Silver, loot.SilverCount, loot.ExtraCardSilverCount);
    if (loot.GoldCount != 0) add(RobbedGoodType::Gold, loot.GoldCount, loot.ExtraCardGoldCount);
    if (!loot.Materials.empty() && isAvailable(VillageBuildingType::Smithy))
        add(RobbedGoodType::Materials, SumOf(loot.Materials), loot.ExtraCardMaterialCount);
    if (SumOf(loot.Runes) != 0 && isAvailable(VillageBuildingType::Shrine)) // the stacks can be empty
        add(RobbedGoodType::Runes, SumOf(loot.Runes), loot.ExtraCardRuneCount);
    return goods;
}

// ---- Teams

void HUDMessagesController::OnSurrenderChanged(Team& team, int32_t accountId, bool isSurrendered) {
    if (!IsLocalTeam(team.TeamUID) || accountId == LocalPlayerInfo().AccountID) return;
    const auto args = base::Make<HUDMessageArgs>();
    args->MessageArgs = {GetAccountNameColored(accountId)};
    args->LeftAvatar = AvatarOf(accountId);
    ShowMessage(isSurrendered ? Type::PlayerSubmittedToSurrender : Type::PlayerUnsubmittedToSurrender, args);
}

void HUDMessagesController::OnWaitSurrenderChanged(TeamType team, bool isWaiting) {
    if (!isWaiting) return RemoveMessage(Type::TeamSubmittedToSurrender);
    const auto args = base::Make<HUDMessageWithTimerArgs>();
    args->LifeTime = float(BalanceManager::WaitTeamSurrenderTime);
    args->CreationTime = GameProgram().BattleController()->CurrBattleTime();
    args->LeftSprite = AssetPathProvider::TeamIcon(IsLocalTeam(team));
    args->MessageArgs = {StringExt::Translate(IsLocalTeam(team) ? "lbl_your_team" : "lbl_enemy_team")};
    ShowMessage(Type::TeamSubmittedToSurrender, args);
}

void HUDMessagesController::OnDomination(TeamType team) {
    const bool isFriend = IsLocalTeam(team);
    const auto args = base::Make<HUDMessageArgs>();
    args->LeftSprite = AssetPathProvider::TeamIcon(isFriend);
    args->RightSprite = isFriend ? "nemesis" : "victim";
    ShowMessage(isFriend ? Type::FriendlyTeamDomination : Type::EnemyTeamDomination, args);
}

void HUDMessagesController::OnTeamWin(const base::Ptr<Team>& team, BattleEndReason reason) {
    struct Outcome {
        Type Won, Lost;
    };
    static const std::map<BattleEndReason, Outcome> outcomes{
        {BattleEndReason::AllDrakarsDead, {Type::FriendlyTeamBurnedAllDrakkars, Type::EnemyTeamBurnedAllDrakkars}},
        {BattleEndReason::TimeLeftDrakars, {Type::FriendlyTeamBurnedMoreDrakkars, Type::EnemyTeamBurnedMoreDrakkars}},
        {BattleEndReason::TimeLeftScore, {Type::FriendlyTeamAquiredMorePoints, Type::EnemyTeamAquiredMorePoints}},
        {BattleEndReason::AllPlayersDead, {Type::AllEnemyPlayersKilled, Type::AllFriendlyPlayersKilled}},
        {BattleEndReason::DeathmatchTargetKilled,
         {Type::EnemyDeathmatchTargetKilled, Type::YourDeathmatchTargetKilled}},
        {BattleEndReason::TeamSurrendered, {Type::EnemyTeamSurrendered, Type::FriendlyTeamSurrendered}},
        {BattleEndReason::Domination, {Type::FriendlyTeamHeldAllPlaces, Type::EnemyTeamHeldAllPlaces}},
        {BattleEndReason::Parity, {Type::Draw, Type::Draw}},
    };
    const bool hasWon = team && IsLocalTeam(team->TeamUID);
    m_importantMessagesContainer->RemoveAllMessages();
    m_headerMessagesContainer->EndMessages(); // makes room for the outcome
    const auto args = base::Make<HUDMessageArgs>();
    args->LeftSprite = AssetPathProvider::TeamIcon(hasWon);
    const auto outcome = outcomes.find(reason);
    // In spite of its name, Throw only logs.
    if (outcome == outcomes.end()) Assert::Throw("Unknown BattleEndReason: " + base::EnumText(reason), this);
    ShowMessage(outcome == outcomes.end() ? Type::Undefined
                : hasWon                  ? outcome->second.Won
                                          : outcome->second.Lost,
                args);
}
