/*
 * Follows the heroes of a battle, notes those that rest too long or leave the ground, and reports
 * the result as one line of text. Look does the observing and is called again and again with the
 * battle's time; it keeps a resting place per hero and, if team 1 shall be stronger, has Teach
 * adjust each hero's behaviour trees once. Result and Leftovers are independent of that state and
 * read the session, the scene and the process when called.
 */
#include "battles/BattleWatch.h"

#include "base/RecordJson.h"
#include "engine/scene/Scene.h"
#include "engine/tree/BehaviourTree.h"
#include "game/battle/IMainManager.h"
#include "game/battle/score/BattleStatisticsController.h"
#include "game/battle/score/StatisticsController.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"

#include <filesystem>

#include <fmt/format.h>
#include <malloc.h>

using ZR_Core::StatisticsActionType;

/// Of the two trees of a hero, the one for a bot and the one for a companion.
static std::vector<engine::BehaviourTree*> TreesOf(const CharacterHuman& hero) {
    std::vector<engine::BehaviourTree*> trees;
    // The name must begin with the whole UID and the separator, so hero 3 doesn't receive the
    // trees of hero 31. Trees on inactive objects count as well.
    for (const auto& tree : engine::Scene::FindAll<engine::BehaviourTree>(engine::Inactive::Included))
        if (tree->GetObject().Name().starts_with(std::to_string(hero.UID()) + " - ")) trees.push_back(tree.Get());
    return trees;
}

static std::string Describe(const CharacterHuman& hero) {
    const auto& target = hero.Target();
    // A missing target is written as "nothing", and a target without a valid position leaves the
    // place blank.
    std::string text =
        fmt::format("{} {} at {}, {} {} at {}.", base::EnumText(hero.ViewType), hero.UID(), hero.Position().ToString(),
                    hero.StateController().IsRunToTarget ? "runs to" : "sees",
                    target ? base::EnumText(target->TargetType()) : "nothing",
                    target && target->HasValidPosition() ? target->Position().ToString() : "");
    for (const auto* tree : TreesOf(hero)) {
        text += " " + tree->GetObject().Name() + ":";
        // Only the steps running at this moment are listed, to show what the hero was trying to do
        // when the complaint arose.
        for (const auto* step : tree->Tasks())
            if (step->IsRunning()) text += " " + step->GetObject().Name();
    }
    return text;
}

void BattleWatch::Look(float now) {
    for (const auto& hero : Main().BattleController()->CharacterManager->Humans()) {
        if (hero->IsNPC() || hero->Dead() || !hero->Active()) {
            // NPCs, the dead and the inactive have no resting time. A hero who returns gets a
            // fresh entry below.
            m_rests.erase(hero->UID());
            continue;
        }
        // Teaching happens once per UID, because the second insertion of the same UID reports
        // false. Death doesn't remove a hero from this set.
        if (IsTeam1Stronger && m_taught.insert(hero->UID()).second) Teach(*hero);
        const Vector3f place = hero->Position();
        // This finds the hero's current rest or begins one now, and the reference lets the next
        // lines change the stored entry.
        auto& rest = m_rests.try_emplace(hero->UID(), place, now).first->second;
        // The place is kept until the hero is more than 1 away from it, so small shuffling to and
        // fro still counts as rest, while steady slow walking doesn't.
        if (Vector3f::Distance(rest.Place, place) > 1) rest = {place, now};
        if (now - rest.Since > LongestRest) {
            Complaints.push_back(fmt::format("{:.0f} s: rests. {}", now, Describe(*hero)));
            // The next complaint needs another full period. With a limit of 30, a rest noticed at
            // 31 s is noted again only after 61 s.
            rest.Since = now;
        }
        constexpr float Deepest = -6, Highest = 12; // of the arenas' ground, with all that stands on it
        // This check has no waiting time, so a hero outside the limits adds a complaint at every
        // call.
        if (place.Y < Deepest || place.Y > Highest)
            Complaints.push_back(fmt::format("{:.0f} s: has left the ground. {}", now, Describe(*hero)));
    }
}

/// As the trees "hard bot" and "easy bot" do.
void BattleWatch::Teach(const CharacterHuman& hero) {
    struct Lesson {
        std::string_view Name; // of a variable or a step
        // Each is a JSON object whose keys are fields of the variable or step, given as text
        // because Populate reads text.
        std::string_view Strong, Weak;
    };
    // The names must equal those in the trees exactly, since a name that matches nothing is passed
    // over silently.
    static constexpr std::array Lessons{
        Lesson{"Alarm Range", R"({"Value": 70})", R"({"Value": 0})"},
        Lesson{"Search Range", R"({"Value": 9})", R"({"Value": 5})"},
        Lesson{"Block Chance", R"({"Value": 0.85})", R"({"Value": 0.05})"},
        Lesson{"attack", R"({"_executionCooldownMin": 0.05, "_executionCooldownMax": 0.2})",
               R"({"_executionCooldownMin": 3, "_executionCooldownMax": 5})"},
        Lesson{"raise the shield", R"({"_executionCooldownMin": 0.5, "_executionCooldownMax": 0.6})",
               R"({"_executionCooldownMin": 0.5, "_executionCooldownMax": 1.2})"},
        Lesson{"is hurt", R"({"_healthShare": 0.15})", R"({"_healthShare": 0.3})"},
    };
    for (engine::BehaviourTree* tree : TreesOf(hero))
        for (const auto& [name, strong, weak] : Lessons) {
            // Team 1 gets the strong numbers and every other team the weak ones: "Alarm Range"
            // becomes 70 for the former and 0 for the latter.
            const std::string_view numbers = hero.TeamUID() == TeamType::Team1 ? strong : weak;
            if (auto* variable = tree->Variable(name)) base::Populate(variable->AsRecord(), std::string(numbers), {});
            // The same name is also looked up among the steps, and each step that bears it is
            // changed, not just the first.
            for (engine::TreeTask* step : tree->Tasks())
                if (step->GetObject().Name() == name) base::Populate(step->AsRecord(), std::string(numbers), {});
        }
}

std::string BattleWatch::Result(float seconds) {
    const auto& session = *Main().Session();
    const auto& battle = *session.BattleController;
    const auto sum = [&](StatisticsActionType type) {
        std::array<int64_t, 2> teams{};
        // The index is 1 for team 2 and 0 for any other, which gives texts like "4:7".
        for (const auto& item : battle.StatisticsController->Items())
            teams[item->TeamUID == TeamType::Team2] += (*item)[type];
        return fmt::format("{}:{}", teams[0], teams[1]);
    };
    int32_t houses = 0, glyphs = 0;
    for (const auto& [hero, item] : battle.BattleStatisticsController->StatisticsItems())
        houses += item.Count(ZR_Core::BattleStatisticsType::TotalRobbedBuildings);
    // The difference between the initial and the present count is what was used. A slot that went
    // from 10 to 4 adds 6, and empty slots add nothing.
    for (const auto& [account, gameplay] : session.PlayersGameplayInfo)
        for (const auto& glyph : gameplay->Locket)
            if (glyph) glyphs += glyph->InitialCount - glyph->GlyphDesc.Count;
    using enum StatisticsActionType;
    return fmt::format("RESULT {} {} team{}{} {:.0f} s, kills {}, ships {}, torches {}, gates {}, abilities {}, "
                       "souls {}, houses {}, glyphs {}",
                       base::EnumText(session.ArenaType()), base::EnumText(session.SessionController->EndReason),
                       session.Team1->IsTeamWin ? "1" : "", session.Team2->IsTeamWin ? "2" : "", seconds,
                       sum(TotalKills), sum(TotalDrakarsBurns), sum(TotalTorchesTaken), sum(TotalDestroyGates),
                       sum(TotalUsedAbilities), sum(TotalChangeSoulsDone), houses, glyphs);
}

std::string BattleWatch::Leftovers() {
    // On Linux this directory holds one entry for each thread of the process.
    const auto threads = std::filesystem::directory_iterator("/proc/self/task");
    return fmt::format("LEFT {} bytes, {} components, {} threads", mallinfo2().uordblks,
                       engine::Scene::FindAll<engine::Component>(engine::Inactive::Included).Count(),
                       std::distance(begin(threads), end(threads)));
}
