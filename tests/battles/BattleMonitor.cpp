/*
 * Watches a running battle, collects suspicious behaviour of its heroes as text, and summarises
 * the outcome. Update is meant to be called repeatedly with a growing time; each call first counts
 * characters that overlap, then checks every living, active hero for resting too long or leaving
 * the ground. What it remembers between calls is keyed by the hero's UID. The two static methods
 * at the end keep no state and read the session, the scene and the process directly.
 */
#include "battles/BattleMonitor.h"

#include "base/File.h"
#include "base/Json.h"
#include "base/RecordJson.h"
#include "engine/device/Folders.h"
#include "engine/scene/Scene.h"
#include "engine/tree/BehaviourTree.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"
#include "game/effects/Abilities.h"

#include <filesystem>

#include <fmt/format.h>
#include <malloc.h>

using ZR_Core::StatisticsActionType;

/// Returns the two behaviour trees of a hero: the one for bots, and the one for companions.
static std::vector<engine::BehaviourTree*> GetBehaviourTrees(const CharacterHuman& hero) {
    std::vector<engine::BehaviourTree*> trees;
    // Inactive objects are searched too, so a tree that is switched off is still found. The
    // separator after the UID keeps hero 1 from matching a tree named "12 - ...". The pointers
    // don't own the trees, so callers use them at once and don't store them.
    for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>(engine::Inactive::Included))
        if (tree->GetObject().Name().starts_with(std::to_string(hero.UID()) + " - ")) trees.push_back(tree.Get());
    return trees;
}

static std::string Describe(const CharacterHuman& hero) {
    const auto& target = hero.Target();
    // Without a target the text says "nothing", and without a valid target position the last place
    // stays empty.
    std::string text =
        fmt::format("{} {} at {}, {} {} at {}.", base::EnumText(hero.ViewType), hero.UID(), hero.Position().ToString(),
                    hero.StateController().IsRunToTarget ? "runs to" : "sees",
                    target ? base::EnumText(target->TargetType()) : "nothing",
                    target && target->HasValidPosition() ? target->Position().ToString() : "");
    for (const auto* tree : GetBehaviourTrees(hero)) {
        text += " " + tree->GetObject().Name() + ":";
        // A tree without running steps still shows its name, which tells that it exists but is
        // doing nothing.
        for (const auto* step : tree->Tasks())
            if (step->IsRunning()) text += " " + step->GetObject().Name();
    }
    return text;
}

void BattleMonitor::CountOverlaps() {
    constexpr float MeetingDistance = 3, OverlapDistance = 1;
    const auto& humans = GameProgram().BattleController()->CharacterManager->Humans();
    for (const auto& human : humans)
        for (const auto& other : humans) {
            // Stopping at the character itself leaves only those before it in the list. Of three
            // characters, the second meets the first, and the third meets the first two: three
            // pairs, none twice.
            if (human == other) break; // so that each pair counts once
            if (human->Dead() || other->Dead() || !human->Active() || !other->Active()) continue;
            const float distance = Vector3f::Distance(human->Position(), other->Position());
            // A pair at distance 0.8 raises both counters, one at distance 2 only the meetings, so
            // overlaps can't outnumber meetings. A pair counts again in each call, which weights
            // it by how long it stays close.
            m_meetings += distance < MeetingDistance;
            m_overlaps += distance < OverlapDistance;
        }
}

void BattleMonitor::Update(float now) {
    CountOverlaps();
    for (const auto& hero : GameProgram().BattleController()->CharacterManager->Humans()) {
        if (hero->IsNPC() || hero->Dead() || !hero->Active()) {
            // Forgetting the hero here makes the idle time start anew after a respawn, so time
            // spent dead doesn't count as rest.
            m_idlePeriods.erase(hero->UID());
            continue;
        }
        // The insertion succeeds once per UID, so the design is applied a single time, even if the
        // hero dies and returns. The flag is tested first, so no hero is marked while it is off.
        if (IsTeam1Stronger && m_configuredHeroes.insert(hero->UID()).second) ApplyBotDesign(*hero);
        const Vector3f position = hero->Position();
        // An existing entry stays as it is; only a new hero starts with the current place and
        // time.
        auto& idlePeriod = m_idlePeriods.try_emplace(hero->UID(), position, now).first->second;
        // The distance is measured from where the period began, not from the last call. Slow
        // movement therefore adds up: steps of 0.4 end the period at the third one, at 1.2.
        if (Vector3f::Distance(idlePeriod.Position, position) > 1) idlePeriod = {position, now};
        if (now - idlePeriod.StartTime > MaxIdleTime) {
            Problems.push_back(fmt::format("{:.0f} s: rests. {}", now, Describe(*hero)));
            // Restarting the clock limits the reports to one per period. With a limit of 30, a
            // hero resting since 0 s is reported just after 30 s and again just after 60 s.
            idlePeriod.StartTime = now;
        }
        constexpr float MinHeight = -6, MaxHeight = 12; // limits of the arenas' ground, including the objects on it
        if (position.Y < MinHeight || position.Y > MaxHeight)
            Problems.push_back(fmt::format("{:.0f} s: has left the ground. {}", now, Describe(*hero)));
    }
}

/// Copies values from a designer's file to the steps and variables with the same names.
static void CopyValues(engine::BehaviourTree& tree, const base::Json& design) {
    // One name may match a variable and several steps, and all of them receive the values.
    // Children are handled after their parent, each under its own name.
    const auto name = design["name"].Get<std::string>();
    for (const base::Json& values : design["components"].Items()) {
        if (auto* variable = tree.Variable(name)) base::Populate(variable->AsRecord(), values.ToString(), {});
        for (engine::TreeTask* step : tree.Tasks())
            if (step->GetObject().Name() == name) base::Populate(step->AsRecord(), values.ToString(), {});
    }
    for (const base::Json& child : design["children"].Items()) CopyValues(tree, child);
}

void BattleMonitor::ApplyBotDesign(const CharacterHuman& hero) {
    // Every team other than team 1 gets the easy design.
    const char* file = hero.TeamUID() == TeamType::Team1 ? "hard bot.json" : "easy bot.json";
    const auto path = engine::Folders::Content / "resources/templates/behaviours" / file;
    const base::Json design = base::Json::Parse(base::ReadTextFile(path), base::JsonSource::HandWritten);
    for (engine::BehaviourTree* tree : GetBehaviourTrees(hero)) CopyValues(*tree, design);
}

std::string BattleMonitor::DescribeResult(float seconds) {
    const auto& session = *GameProgram().Session();
    const auto& battle = *session.BattleController;
    const auto sum = [&](StatisticsActionType type) {
        // The comparison yields index 1 for team 2 and index 0 for anything else. The result reads
        // like "5:3", with team 1 in front.
        std::array<int64_t, 2> teams{};
        for (const auto& item : battle.StatisticsController->Items())
            teams[item->TeamUID == TeamType::Team2] += (*item)[type];
        return fmt::format("{}:{}", teams[0], teams[1]);
    };
    int32_t houses = 0, glyphs = 0;
    for (const auto& [hero, item] : battle.BattleStatisticsController->StatisticsItems())
        houses += item.Count(ZR_Core::BattleStatisticsType::TotalRobbedBuildings);
    // Glyphs used are those brought minus those left: 5 at the start and 3 now add 2. Empty slots
    // are skipped, and both teams share one total.
    for (const auto& [account, gameplay] : session.PlayersGameplayInfo)
        for (const auto& glyph : gameplay->Locket)
            if (glyph) glyphs += glyph->InitialCount - glyph->GlyphDesc.Count;
    using enum StatisticsActionType;
    // The winner appears as "team1" or "team2"; if neither has won, only "team" remains.
    return fmt::format("RESULT {} {} team{}{} {:.0f} s, kills {}, ships {}, torches {}, gates {}, abilities {}, "
                       "souls {}, houses {}, glyphs {}",
                       base::EnumText(session.ArenaType()), base::EnumText(session.SessionController->EndReason),
                       session.Team1->IsTeamWin ? "1" : "", session.Team2->IsTeamWin ? "2" : "", seconds,
                       sum(TotalKills), sum(TotalDrakarsBurns), sum(TotalTorchesTaken), sum(TotalDestroyGates),
                       sum(TotalUsedAbilities), sum(TotalChangeSoulsDone), houses, glyphs);
}

std::string BattleMonitor::DescribeResourceUse() {
    // Linux lists one directory per thread of the process here, so counting the entries counts the
    // threads.
    const auto threads = std::filesystem::directory_iterator("/proc/self/task");
    return fmt::format("IN USE {} bytes, {} components, {} threads", mallinfo2().uordblks,
                       engine::Scene::FindAll<engine::Component>(engine::Inactive::Included).Count(),
                       std::distance(begin(threads), end(threads)));
}
