/*
 * Loads the character content and checks the enabled character types against the swordsman's tasks
 * and against the names, markers and tables that a fight needs. The single test walks through the
 * types, and its expect lambda turns a failed condition into a line of text in a shared list, so
 * the walk goes on after a mistake. The verdict comes at the end, when both that list and the log
 * recorded since before loading must be empty.
 */
#include "game/characters/CharacterContent.h"
#include "game/characters/animation/CharacterTaskIDsHuman.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace {

using testing::IsEmpty;

// The list is built on the first call and then kept in a static variable, so the returned
// reference stays valid after the call.
const std::vector<CharacterViewType>& GetEnabledTypes() {
    static const std::vector<CharacterViewType> types = [] {
        std::vector<CharacterViewType> all = base::EnumValues<CharacterViewType>();
        std::erase_if(all, [](CharacterViewType type) { return IsDisabled(type); });
        return all;
    }();
    return types;
}

/// Reports all mistakes in the content, and not only the first one.
TEST(FighterContent, IsComplete) {
    // The recorder must exist before the content is loaded, so that messages logged during loading
    // are caught too.
    const Aldermoor::Logging::RecordedLog log(Aldermoor::Logging::LogEventLevel::Warning);
    const CharacterContent files; // lets the manager load the characters
    CharacterLocomotionManager& manager = CharacterLocomotionManager::Instance();
    std::vector<std::string> mistakes;
    const auto expect = [&](bool isCorrect, CharacterViewType type, const std::string& what) {
        if (!isCorrect) mistakes.push_back(base::EnumText(type) + ": " + what);
    };

    // The swordsman is the reference for the other types. Comparing him with himself in the loop
    // is harmless.
    const auto& expectedTasks = manager.GetLocomotionDesc(CharacterViewType::Swordsman).GetTasks();
    for (const CharacterViewType type : GetEnabledTypes()) {
        const CharacterLocomotionDesc& system = manager.GetLocomotionDesc(type);
        expect(system.GetTasks().size() == expectedTasks.size(), type, "has other tasks than the swordsman");
        for (const auto& task : system.GetTasks()) {
            // A task's id serves as an index into the swordsman's list. Comparing the names found
            // there shows that the same id means the same task for both types.
            expect(task->m_name == expectedTasks[task->m_id]->m_name, type, task->m_name + " has another id");
            // A null entry is reported like a clip of zero duration, because the && stops before
            // the entry is dereferenced.
            for (const auto& arrow : task->m_arrows) // the movement of each of its clips
                expect(arrow && arrow->PositionZ().Duration() > 0, type, task->m_name + " has a clip without length");
        }

        // These names are used in the code.
        for (const char* name : {"Idle",
                                 "Idle Active",
                                 "Idle Block",
                                 "Idle Stunning",
                                 "Start Stunning",
                                 "Move",
                                 "Move Hi",
                                 "Move Active",
                                 "Move Start",
                                 "Move Stop L",
                                 "Move Stop R",
                                 "Strafe Left",
                                 "Strafe Left Start",
                                 "Strafe Left L Stop",
                                 "Strafe Left R Stop",
                                 "Strafe Right",
                                 "Strafe Right Start",
                                 "Strafe Right L Stop",
                                 "Strafe Right R Stop",
                                 "Torch Pick Up",
                                 "Robbery Come In 1",
                                 "Robbery Come Out 1",
                                 "Robbery Come Out 2",
                                 "Robbery Come Out 3",
                                 "Throw",
                                 "HIT Drop",
                                 "Ability 1",
                                 "Ability 1 Right Hand",
                                 "Ability 1 Loop",
                                 "Ability 1 End",
                                 "Ability 2",
                                 "Ability 2 Start",
                                 "Ability 2 Loop",
                                 "Ability 2 End"})
            expect(system.GetTaskIDByName(name) >= 0, type, std::string(name) + " is missing");

        CharacterComboControllerDesc& combos = manager.GetComboControllerDesc(type);
        expect(combos.CheckAttackMarkers(), type, "an attack doesn't say when it hits");
        // Comparing two booleans checks both directions: a priest with attacks is a mistake, and
        // so is another type without them.
        expect(combos.GetAttackTasks().empty() == (type == CharacterViewType::Priest), type,
               "only priests have no attacks");
        // An attack is the index of its task, and the same number is the key in the table of
        // attack infos.
        for (const int32_t attack : combos.GetAttackTasks()) {
            const std::string& name = system.GetTasks()[attack]->m_name;
            expect(manager.GetAttacksInfo(type).Attacks().ContainsKey(attack), type, name + " hits nothing");
            // A negative marker ID means that the task has no marker of this name.
            expect(system.GetTasks()[attack]->m_markers.GetMarkerID("mrk_canbreak_combo") >= 0, type,
                   name + " can't be followed by another attack");
        }
        expect(!manager.GetPunchToHitInfo(type).GetDeadTasks().empty(), type, "can't die");
    }
    // On failure, the matcher prints the whole list, so one run shows the mistakes of all types.
    EXPECT_THAT(mistakes, IsEmpty());
    EXPECT_THAT(log.Sink->Events, IsEmpty());
}

}
