/*
 * Measures how often a hero's moves hit when the game suggests them, by reporting input events of
 * four kinds of device to a running battle. For each try, TryMove sets up a new fight, steers
 * towards the enemy, waits until the move is offered, presses its button and watches for a hit.
 * Hits arrive through the subscription made in the constructor, which sets m_hasHit if they match
 * m_victim and m_isCounted, so both must be set before the press. Measure and MeasureBot pass
 * their results to PrintAndCount, which prints them and adds them to the totals that the test
 * checks.
 */
#include "base/File.h"
#include "client/ShortBattles.h"
#include "client/battle/Ground.h"
#include "client/hud/ShownBattle.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/camera/IntellectualCameraController.h"
#include "engine/navigation/Navigation.h"
#include "engine/tree/BehaviourTree.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Fires.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/fatality/Fatality.h"
#include "game/effects/kinds/Spear.h"
#include "ui/navigation/InputableButton.h"

#include <fmt/format.h>

namespace {

using BX::Core::RandomUtils;
using ZR_Core::AbilitySlot;

/// The input that each battle button is bound to.
struct ControlBindings {
    BXList<engine::AxisDesign> Axes;
    RECORD(ControlBindings)
};
DESCRIBE(ControlBindings, Axes)

enum Device { Keys, Mouse, Gamepad, Touch, DeviceCount };
// Indexed by Device, so the order must follow the enum.
constexpr std::array DeviceNames{"keys", "mouse", "gamepad", "touch"};

/// Something that a player can do to an enemy.
struct TestedMove {
    std::string Name, Button;
    std::function<bool()> IsOffered; ///< the screen, or the situation, suggests that it would hit now
    // Tells a hit by this move from other hits of the same hero, such as a plain strike made just
    // before.
    std::function<bool(const PunchInfo& hit)> HasCaused;
    base::Ptr<AbilitySlot> Slot = nullptr; ///< null for what all heroes can do
    std::function<void()> Prepare = [] {}; ///< runs before the hero approaches the enemy
    float StartDistance = 7;               ///< from which the hero approaches
};

/// A battle in which the test controls the hero with an input device, as a player would. In MeasureBot, a bot controls
/// the hero. Only one enemy is near, except in ChangeTarget.
struct HitRatesTest : ShortBattles, ShownBattle {
    HitRatesTest() : ShortBattles(100'000) { // starts without a delay, but doesn't end during the test
        using enum CharacterType;
        const CharacterType hero = CharacterType(EnvironmentNumber("HERO", int32_t(Swordsman)));
        Village.BattleMode = BattleMode::RealtimeMultiplayer; // has finishing moves
        Village.ChangeVillage = [hero](VillageSessionDesc& village) {
            Profile::Instance().MiscSettings.AccountExtra.FatalityEnabled = true;
            village.VillageDesc.TotalBattles = 50;
            StoredVillage::PutOnlyHeroAboard(village, hero);
        };
        TakeControl();
        Hero().HealthController->MinHealthPercent = 0.4f; // keeps the hero alive
        // The list is rebuilt at each check, so nobody is in it twice. The first enemy is the
        // usual opponent, and ChangeTarget needs the second one.
        RunUntil(30, [this] {
            m_enemies.Clear();
            for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans())
                if (!human->IsNPC() && human->TeamUID() != Hero().TeamUID()) m_enemies.Add(human);
            return m_enemies.Count() >= 2;
        });
        for (const auto& enemy : m_enemies)
            m_subscriptions.Add(enemy->EventTakeHit, [this](Punchable& victim, base::Ptr<const PunchInfo> punch) {
                // Stays true until TryMove or ChangeTarget resets it, so a later hit that doesn't
                // count can't erase one that does. The punch can be null and is checked before it
                // is read.
                m_hasHit |= &victim == m_victim.Get() && punch && punch->m_enemy == &Hero() && m_isCounted(*punch);
            });
    }

    static CharacterHuman& Hero() { return *MainManager::Instance()->InputController()->Player(); }
    CharacterHuman& Enemy() const { return *m_enemies[0]; }

    // ---- Setup

    static void SetFighting(const CharacterHuman& human, bool fights) {
        // The separator after the number matters: without it, the prefix for human 1 would also
        // match human 12.
        const std::string name = std::to_string(human.UID()) + " - Bot";
        for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>(engine::Inactive::Included))
            if (tree->GetObject().Name().starts_with(name)) fights ? tree->Enable() : tree->Disable();
        // Clears the movement that the tree may have set before it was disabled.
        if (!fights)
            human.StateController().SetNextMove(0, 0, /*moveByStick*/ false, /*needResetRunToTarget*/ false,
                                                /*hostTime*/ -1);
        if (!fights) human.StateController().SetState(CharacterAction::Block, 0.0f);
    }
    /// Returns a position around the hero, with nothing in between.
    static Vector3f PositionAround(float distance, float turn) {
        const Vector3f from = Hero().Position();
        // Turns on in steps of 20 degrees while something is in the way. After a full circle it
        // gives up and returns the next position even if it is blocked: from 90, it tries 90 to
        // 450 and then takes 470.
        for (const float end = turn + 360;; turn += 20) {
            const Vector3f position =
                OnGround(from + Quaternion::AngleAxis(turn, Vector3f::up) * Vector3f(0, 0, distance));
            if (turn > end || !engine::Navigation::FindBlock(from, position)) return position;
        }
    }
    // The health limit is set for the enemy too, so that both fighters last through many tries.
    static void MoveAndHeal(CharacterHuman& human, Vector3f position) {
        human.HealthController->MinHealthPercent = 0.4f;
        human.HealthController->SetInitialValue(human.HealthController->MaxHealth());
        human.Relocate(position);
    }
    void SetUpFight(float distance, bool isEnemyFighting) {
        // Releases what the previous try may have left held.
        SetDirection(Vector3f());
        GameProgram().BattleController()->LockManager->TryUnLock(Hero());
        for (const auto& human : GameProgram().BattleController()->CharacterManager->Humans()) {
            if (human == &Hero() || human == &Enemy()) continue;
            SetFighting(*human, /*fights*/ false);
            human->Relocate({60, 0, 60});
        }
        SetFighting(Enemy(), isEnemyFighting);
        MoveAndHeal(Hero(), OnGround(0, -12));
        // The hero has to be in place first, because PositionAround measures from its position.
        RunFrames(10);
        const float turn = float(RandomUtils::GetRandomNumber(0, 360));
        MoveAndHeal(Enemy(), PositionAround(distance, turn));
        // SetDirection and the clicks in GoTo depend on the camera, so it must look at the enemy
        // before the hero is steered.
        BattleRenderer::Instance().CameraManager().IntellectualCameraController()->ChangeLookPoint(Enemy().Position(),
                                                                                                   /*angle*/ 0);
        RunFrames(10);
        m_victim = &Enemy();
    }

    // ---- The player's input

    static void Report(engine::InputEvent event) { engine::Input::Current().Report(std::move(event)); }
    // The button must be listed in the input file, since the result of the search is dereferenced.
    const engine::AxisDesign& FindControl(const std::string& button) const {
        return *m_controls.Axes.Find([&](const auto& axis) { return axis.Name == button; });
    }
    // Returns nullopt if the button isn't on the screen at the moment. Hidden widgets are skipped,
    // as a player couldn't touch them either.
    std::optional<Vector2f> FindButtonPosition(const std::string& button) const {
        for (const auto& widget : FindPanel<JoystickPanel>()->GetObject().GetAllInChildren<InputableButton>()) {
            if (widget->ButtonName() != button || !widget->GetObject().IsActiveInHierarchy()) continue;
            const Vector3f position = UIManager::Instance().UICamera()->WorldToScreen(widget->GetObject().Position());
            return Vector2f{position.X, position.Y};
        }
        return {};
    }
    void Tap(Vector2f position) {
        Report(engine::FingerDown{1, position});
        RunFrames(3);
        Report(engine::FingerUp{1});
        RunFrames(2);
    }
    // The cursor arrives a frame before the click, and the space key is released last, so that the
    // whole click happens while the cursor is shown.
    void Click(Vector2f position) { // the cursor is shown while the space key is held
        Report(engine::KeyChange{engine::Key::Space, true});
        RunFrames(3);
        Report(engine::MouseMove{position, {}});
        RunFrames(1);
        Report(engine::MouseClick{engine::MouseButton::Left, true});
        RunFrames(2);
        Report(engine::MouseClick{engine::MouseButton::Left, false});
        RunFrames(1);
        Report(engine::KeyChange{engine::Key::Space, false});
        RunFrames(1);
    }
    // Reports the same event twice, first with the value 1 and then with 0, so that the release is
    // for the same key or button. The pointer to the member lets this work for both the flags of
    // keys and the number of a gamepad part.
    template <class Event> void PressAndRelease(Event event, auto Event::*value) {
        event.*value = 1;
        Report(event);
        RunFrames(3);
        event.*value = 0;
        Report(event);
        RunFrames(1);
    }
    /// Returns false if the device has no input for the button.
    bool Press(const std::string& button, Device device) {
        // A mouse button that is bound to the action takes precedence over a click on the button
        // on the screen. So the mouse fails only if there is neither, and touch fails if the
        // button isn't shown. A gamepad always counts as having an input.
        const engine::AxisDesign& control = FindControl(button);
        const auto position = FindButtonPosition(button);
        if (device == Keys && !control.Plus.empty())
            PressAndRelease(engine::KeyChange{control.Plus[0]}, &engine::KeyChange::IsDown);
        else if (device == Mouse && !control.Buttons.empty())
            PressAndRelease(engine::MouseClick{control.Buttons[0]}, &engine::MouseClick::IsDown);
        else if (device == Gamepad)
            PressAndRelease(engine::PadChange{control.Pad}, &engine::PadChange::Value);
        else if (device == Mouse && position)
            Click(*position);
        else if (device == Touch && position)
            Tap(*position);
        else
            return false;
        return true;
    }

    /// With keys and sticks, heroes can only run in eight directions.
    void SetDirection(Vector3f offset, Device device = Keys) {
        using engine::Key;
        const auto& camera = BattleRenderer::Instance().CameraManager().GetMainCamera()->GetObject();
        const auto flat = [](Vector3f v) { return Vector3f(v.X, 0, v.Z).normalized(); };
        const auto part = [&](Vector3f axis) {
            const float cosine = Vector3f::Dot(flat(offset), flat(camera.Rotation() * axis));
            // The limit is about the cosine of 67.5 degrees, which gives each of the eight
            // directions a sector of 45 degrees. An enemy 20 degrees to the right of the view has
            // a sideways cosine of 0.34, so the hero runs straight ahead. At 30 degrees it is 0.5,
            // and the hero runs diagonally.
            return std::abs(cosine) < 0.38f ? 0 : cosine > 0 ? 1 : -1;
        };
        const int x = part({1, 0, 0}), z = part(Vector3f::forward);
        // Only changes are reported, so this can be called in each frame.
        if (std::exchange(m_direction, {x, z}) == std::pair(x, z)) return;
        // A held stick is let go even if the caller doesn't name the gamepad, as in SetUpFight.
        // Otherwise the keys would be released and the stick would stay tilted.
        if (device == Gamepad || m_isStickHeld) {
            m_isStickHeld = x != 0 || z != 0;
            Report(engine::PadChange{engine::PadPart::LeftStickX, float(x)});
            Report(engine::PadChange{engine::PadPart::LeftStickY, float(z)});
        } else {
            // Reports all four keys, so those of the previous direction are released in the same
            // step.
            for (const auto& [key, isHeld] :
                 {std::pair(Key::W, z > 0), {Key::S, z < 0}, {Key::D, x > 0}, {Key::A, x < 0}})
                Report(engine::KeyChange{key, isHeld});
        }
    }
    /// Steers towards the enemy, or clicks it once.
    void GoTo(const CharacterHuman& enemy, Device device) {
        // Called again in each frame, this corrects the course while both fighters move.
        if (device == Keys || device == Gamepad) return SetDirection(enemy.Position() - Hero().Position(), device);
        // One click is a lasting order, and more would disturb it. Callers reset m_hasClickedEnemy
        // before each new approach.
        if (Hero().Target() == &enemy || m_hasClickedEnemy) return;
        m_hasClickedEnemy = true;
        // Aims one unit above the enemy's position, at the body rather than the ground.
        const Vector3f position =
            BattleRenderer::Instance().CameraManager().GetMainCamera()->WorldToScreen(enemy.Position() + Vector3f::up);
        device == Mouse ? Click({position.X, position.Y}) : Tap({position.X, position.Y});
    }

    // ---- Results

    /// Returns false for abilities that only react to attacks, or do something else.
    static bool IsStrikeAbility(const CharacterHuman& hero, CharacterEffectType type) {
        // Looks at the effects that the hero has right now, so an ability is only recognized while
        // its effect exists. Callers therefore ask in each frame and remember a positive answer.
        // Spears count by their class, whichever interfaces they offer.
        return hero.CharacterEffects.Exists([type](const auto& effect) {
            const bool hits =
                effect->template Offers<ICharacterEffectHit>() && !effect->template Offers<ICharacterEffectDeflect>();
            return effect->CharacterEffectType() == type &&
                   (hits || dynamic_cast<CharacterEffectSpearBase*>(effect.Get()));
        });
    }
    /// Returns whether the move has hit. A move that isn't a strike only has to start. Returns nullopt if there was
    /// nothing to press.
    std::optional<bool> TryMove(const TestedMove& move, Device device, bool isEnemyFighting) {
        constexpr float FightDistance = 3; // for the enemy to start a fight
        constexpr int ReactionTime = 6;    // frames for which a button must be lit before a player presses it
        SetUpFight(isEnemyFighting ? FightDistance : move.StartDistance, isEnemyFighting);
        // A start in the distant past means that the cooldown is over.
        if (move.Slot) move.Slot->SetCooldownStartTime(std::numeric_limits<float>::lowest());
        move.Prepare();
        // Comes after Prepare, which may already have clicked the enemy. Without the reset, GoTo
        // wouldn't click it again.
        m_hasClickedEnemy = m_hasHit = false;
        m_isCounted = move.HasCaused;
        if (isEnemyFighting)
            GameProgram().Session()->SetTarget(Enemy(), base::Ref<ITarget>(&Hero()), /*runToTarget*/ true);
        int litFrames = 0; // in a row
        const bool isOffered = RunUntil(8, [&] {
            GoTo(Enemy(), device);
            // A single dark frame starts the count again: a button lit for five frames, dark for
            // one and then lit needs six more. In a fight, frames only count while the enemy
            // targets the hero, and until then IsOffered isn't even called.
            litFrames = (!isEnemyFighting || Enemy().Target() == &Hero()) && move.IsOffered() ? litFrames + 1 : 0;
            return litFrames >= (move.Slot ? ReactionTime : 1);
        });
        // Hits during the approach don't belong to the press that follows.
        m_hasHit = false;
        // Without a press there is no result, so Measure counts neither a hit nor a miss.
        if (!isOffered || !Press(move.Button, device)) return {};
        bool hasBegun = false, strikes = !move.Slot;
        // A common move ends early only with a hit. An ability also ends once it has begun without
        // any sign of being a strike, which counts as a success.
        const auto isOver = [&] {
            if (m_hasHit) return true;
            if (!move.Slot) return false;
            hasBegun |= move.Slot->IsAbilityInProcess();
            strikes |= IsStrikeAbility(Hero(), move.Slot->EffectType());
            return hasBegun && !strikes;
        };
        for (int frame = 0; frame < 80 && !isOver(); ++frame) {
            // Keys and sticks must be held to keep the hero on course, while a click needs no
            // repetition.
            if (device == Keys || device == Gamepad) GoTo(Enemy(), device);
            Step();
        }
        SetDirection(Vector3f(), device);
        return m_hasHit || (hasBegun && !strikes);
    }

    // ---- The moves

    bool IsInReach(const CharacterHuman& enemy) const {
        const auto weapon = Hero().MainWeapon();
        // Leaves a margin, as the enemy may step back: with a range of 3, it must be closer than
        // 2.7. A hero without a weapon reaches nobody.
        return weapon && ZR_Core::Utils::DistanceHelper::Distance(Hero(), enemy) < weapon->GetSectorRange() * 0.9f;
    }
    // The moves are created once, before the loop over the devices, and keep a reference to the
    // caller's variable. So they use the device of the current pass, and the variable must outlive
    // them.
    BXList<TestedMove> CommonMoves(Device& device) {
        const int32_t strongAttack = Hero().Locomotion().GetDesc().GetTaskIDByName("Strong Attack");
        const auto isNear = [this] { return IsInReach(Enemy()); };
        // A plain strike is recognized by exclusion: neither an ability, nor a shot, nor the
        // strong attack.
        const auto isPlain = [=](const PunchInfo& hit) {
            return !hit.m_isAbilityAttack && hit.m_type != PunchType::Shot && hit.m_attackTaskId != strongAttack;
        };
        BXList<TestedMove> moves;
        moves.Add({"Strike", "BattleAttack", isNear, isPlain});
        // Here, asking whether the move is offered also acts: it strikes and lets some frames
        // pass. That works because TryMove stops asking such moves after the first yes.
        moves.Add({"Hard strike, during another", "BattleStrongAttack",
                   [=, this, &device] {
                       if (!isNear()) return false;
                       // A plain strike first. If a key is used for the hard one, the mouse is used for this one.
                       Press("BattleAttack", device == Keys ? Mouse : device);
                       // A random delay, so that the hard strike comes at different moments of the
                       // plain one.
                       RunFrames(RandomUtils::GetRandomNumber(0, 18));
                       return true;
                   },
                   [=](const PunchInfo& hit) { return hit.m_attackTaskId == strongAttack; }});
        TestedMove torchThrow{"Torch thrown at an enemy", "BattleThrow", [] { return true; },
                              [](const PunchInfo& hit) { return hit.m_type == PunchType::Shot; }};
        // The hero gets some frames to take the torch, and then some to turn towards the enemy,
        // since the throw is offered right away.
        torchThrow.Prepare = [this, &device] {
            ZR_Core::Interactive::GiveTorch(Hero());
            RunFrames(5);
            GoTo(Enemy(), device);
            RunFrames(10);
        };
        torchThrow.StartDistance = 8;
        moves.Add(torchThrow);
        return moves;
    }
    BXList<TestedMove> HeroMoves() {
        const auto isAbilityHit = [](const PunchInfo& hit) { return hit.m_isAbilityAttack; };
        BXList<TestedMove> moves;
        // The move keeps a reference to the slot, which must live as long as the list.
        const auto add = [&](AbilitySlot& slot, const char* button) {
            const bool pulses = EffectTypeInfo::Of(slot.EffectType()).IsPulsationActive;
            moves.Add({base::EnumText(slot.EffectType()), button,
                       [&slot, pulses] { return slot.CanActivate() && (!pulses || slot.IsUsefulActivate()); },
                       isAbilityHit, &slot});
        };
        // MeasureBot takes the names of the first two moves for Abilities[0] and Abilities[1], so
        // these must stay first.
        add(*Hero().Abilities[0], "BattleAbility1");
        add(*Hero().Abilities[1], "BattleAbility2");
        add(*Hero().Fatality, "BattleFatality");
        return moves;
    }

    /// The hero fights one enemy, then the player steers towards another one and strikes. Returns whether that one is
    /// hit, or nullopt if the device has no button for it.
    std::optional<bool> ChangeTarget(Device device) {
        SetUpFight(1.8f, /*isEnemyFighting*/ false);
        CharacterHuman& other = *m_enemies[1];
        // Relative to the first enemy, so the other one starts at least 60 degrees away on either
        // side. PositionAround may turn it further if something is in the way.
        const float turn = float(RandomUtils::GetRandomNumber(60, 300));
        const Vector3f offset = Enemy().Position() - Hero().Position();
        // The angle from the Z axis, as PositionAround expects it: an offset of (1, 0, 0) gives
        // 90.
        const float enemyAngle = std::atan2(offset.X, offset.Z) * 180 / std::numbers::pi_v<float>;
        MoveAndHeal(other, PositionAround(2.2f, enemyAngle + turn));
        m_hasClickedEnemy = false;
        GoTo(Enemy(), device);
        RunFrames(3);
        if (!Press("BattleAttack", device)) return {};
        SetDirection(Vector3f(), device);
        // Lets the strike at the first enemy end. The test goes on after two seconds even if it
        // hasn't.
        RunUntil(2, [&] { return Hero().Target() == &Enemy() && !Hero().StateIsAttacking(); });
        // From here on, only hits on the other enemy count, so the first strike can't be mistaken
        // for a success.
        m_victim = &other;
        m_isCounted = [](const PunchInfo&) { return true; };
        m_hasHit = m_hasClickedEnemy = false;
        GoTo(other, device);
        RunFrames(4);
        // With keys or a gamepad, the hero needs a direction and then a strike. With the mouse or
        // touch, the click on the enemy has to cause the strike by itself, and gets more time for
        // that.
        if (device == Keys || device == Gamepad) Press("BattleAttack", device);
        RunUntil(device == Keys || device == Gamepad ? 1 : 2.5, [&] { return m_hasHit; });
        SetDirection(Vector3f(), device);
        return m_hasHit;
    }

    // ---- A bot

    void MeasureBot(const BXList<TestedMove>& moves, int uses) {
        struct HitCount {
            int Uses = 0, Hits = 0;
            bool IsNew = false; ///< the latest use hasn't hit yet
            void Begin() { Uses++, IsNew = true; }
            // A use counts as one hit at most: if an ability strikes twice after one Begin, the
            // first call adds 1 and the second adds 0.
            void Hit() { Hits += std::exchange(IsNew, false); }
        };
        std::vector<HitCount> counts(3); // the last one counts plain strikes
        size_t testedAbility = 0;
        // Declared after the counters that its handlers refer to, and so destroyed before them.
        Subscriptions events;
        for (size_t i = 0; i < 2; ++i)
            events.Add(Hero().Abilities[int32_t(i)]->EventActivated, [&, i](Ability&) { counts[i].Begin(); });
        events.Add(Hero().EventAttackStarted, [&](Character&) {
            // Attacks that start during the animation of an ability aren't plain strikes.
            if (!Hero().IsAnimatedAbilityAnimate()) counts[2].Begin();
        });
        events.Add(Enemy().EventTakeHit, [&](Punchable&, base::Ptr<const PunchInfo> punch) {
            if (punch && punch->m_enemy == &Hero()) counts[punch->m_isAbilityAttack ? testedAbility : 2].Hit();
        });
        SetBotPlaying(true);
        std::array strikes{false, false};
        const auto isDone = [&] { return counts[0].Uses >= uses && counts[1].Uses >= uses; };
        // The abilities take turns, and the limit ends the loop if the bot hardly uses one of
        // them. With 10 uses, there are at most 40 rounds, 20 for each ability.
        for (size_t round = 0; round < size_t(4 * uses) && !isDone(); ++round) {
            testedAbility = round % 2; // the other ability isn't ready, so that hits are only counted for this one
            SetUpFight(5, /*isEnemyFighting*/ true);
            // Only the tested ability is ready, and only while it still needs uses. The cooldown
            // of the other one starts now.
            for (size_t i = 0; i < 2; ++i)
                Hero().Abilities[int32_t(i)]->SetCooldownStartTime(i == testedAbility && counts[i].Uses < uses
                                                                       ? std::numeric_limits<float>::lowest()
                                                                       : TimeManager::BattleHostTime());
            // Runs for the full six seconds, and looks for strike effects in each step because
            // they may be brief.
            RunUntil(6, [&] {
                for (int i = 0; i < 2; ++i)
                    strikes[size_t(i)] |= IsStrikeAbility(Hero(), Hero().Abilities[i]->EffectType());
                return false;
            });
        }
        SetBotPlaying(false);
        // An ability that has never shown a strike effect can't miss, so each use counts as a
        // success.
        for (int i = 0; i < 2; ++i)
            PrintAndCount(moves[i].Name, "bot", strikes[size_t(i)] ? counts[size_t(i)].Hits : counts[size_t(i)].Uses,
                          counts[size_t(i)].Uses);
        PrintAndCount("Strike", "bot", counts[2].Hits, counts[2].Uses);
    }

    // ---- The table

    void PrintAndCount(const std::string& move, const std::string& column, int hits, int uses) {
        if (uses) std::puts(fmt::format("{} | {} | {} of {}", move, column, hits, uses).c_str());
        // Shows each row at once, and keeps it if the process ends abnormally later.
        std::fflush(stdout);
        Hits += hits;
        Uses += uses;
    }
    template <class F> void Measure(const std::string& move, const std::string& column, int uses, F use) {
        int hits = 0, tries = 0;
        for (int i = 0; i < uses; ++i)
            if (const std::optional<bool> hasHit = use()) hits += *hasHit, tries++;
        PrintAndCount(move, column, hits, tries);
    }

    int Hits = 0, Uses = 0;

private:
    const ControlBindings m_controls =
        base::FromJson<ControlBindings>(base::ReadTextFile("content/input.json"), {}, base::JsonSource::HandWritten);
    BXList<base::Ptr<CharacterHuman>> m_enemies;
    base::Ptr<CharacterHuman> m_victim;
    // Counts nothing until a try sets its own condition.
    std::function<bool(const PunchInfo&)> m_isCounted = [](const PunchInfo&) { return false; };
    bool m_hasHit = false, m_hasClickedEnemy = false, m_isStickHeld = false;
    // The direction reported last, as sideways and forward parts from -1 to 1. It starts at zero,
    // with nothing held.
    std::pair<int, int> m_direction;
    Subscriptions m_subscriptions;
};

/// Tries each move once, with one of the devices. "tools/fairness players" runs this for all heroes, with USES tries
/// for each move and device, and formats the output as a table.
TEST_F(HitRatesTest, PlayersHitTheSuggestedTargets) {
    const int uses = EnvironmentNumber("USES", 0);
    Device device = Keys;
    BXList<TestedMove> moves = HeroMoves();
    const bool isOrdinary = IsOrdinaryCharacter(Hero().ViewType);
    // Premium heroes have the same common moves, so these are only tested with ordinary ones.
    if (isOrdinary) moves.AddRange(CommonMoves(device));
    for (device = Keys; device < DeviceCount; device = Device(device + 1)) {
        const std::string column = DeviceNames[size_t(device)];
        for (int32_t i = 0; i < moves.Count(); ++i) {
            // Without USES, the moves are spread over the devices: move 5 is only tried with
            // device 1, the mouse, as 5 % 4 is 1. Otherwise each device gets the full number.
            const int tries = uses == 0 && i % DeviceCount == device ? 1 : uses;
            Measure(moves[i].Name, column, tries, [&] { return TryMove(moves[i], device, /*isEnemyFighting*/ false); });
            // Half as many tries, rounded up, since this runs once per device and all of them
            // share the column: 5 uses give 3 tries, and 0 give none.
            Measure(moves[i].Name, "in a fight", (uses + 1) / 2,
                    [&] { return TryMove(moves[i], device, /*isEnemyFighting*/ true); });
        }
        if (isOrdinary) Measure("Change of target", column, uses, [&] { return ChangeTarget(device); });
    }
    EXPECT_GE(Uses, moves.Count() - 1) << "more than one move couldn't be tried";
    // If five moves could be tried once each, three of them have to hit.
    EXPECT_GE(Hits, Uses * 0.6) << "of " << Uses;
    // Comes after the checks, because the bot's results are added to the same totals.
    if (uses > 1) MeasureBot(moves, uses);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
