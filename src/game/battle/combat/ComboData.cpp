/*
 * Loads and saves the combo tables of a character type as untagged binary data, and gathers the
 * tasks that its attacks use. Init reads the file into m_modes and then rebuilds m_attackTasks
 * from it; CheckAttackMarkers works on that set, so it needs the set to be collected first. Reader
 * and Writer have to agree on the order and width of each field, because a mismatch shifts
 * everything that follows.
 */
#include "game/battle/combat/ComboData.h"

#include "core/diagnostics/Assert.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/animation/DataFiles.h"
#include "logging/Logger.h"

using BX::Core::Logger;
using DataFiles::AsByte, DataFiles::Checked;

namespace {

std::string UnknownType(CharacterViewType type) { return base::Format("Unknown CharacterType '{0}'!", type); }

class Reader {
public:
    // The size of the character's task list, which ReadTask passes to Checked as the bound for
    // each task ID.
    Reader(base::BinaryReader& reader, size_t tasks) : m_reader(reader), m_tasks(tasks) {}

    CharacterComboControllerDesc::Mode ReadMode() {
        CharacterComboControllerDesc::Mode mode;
        for (float* number :
             {&mode.m_super.m_power, &mode.m_super.m_stamina, &mode.m_super.m_staminaBurn, &mode.m_super.m_amplifier})
            m_reader.Read(*number);
        ReadList(mode.m_super.m_attacks, [&] {
            const int32_t start = ReadTask();
            // Braced initialization evaluates from left to right, so the end task is read before
            // the gore, as Writer stores them.
            return CharacterComboControllerDesc::SuperAttack{start, ReadTask(), ReadGore()};
        });
        ReadList(mode.m_combos, [&] {
            CharacterComboControllerDesc::Combo combo;
            // Jumps are checked only after the whole list is read, because an action may point to
            // a later one.
            ReadList(combo.m_actions, [&] { return ReadAction(); });
            // m_mayJump is the index of another action of the combo, or -1.
            for (const CharacterComboControllerDesc::Action& action : combo.m_actions)
                if (action.m_mayJump >= 0) Checked(action.m_mayJump, combo.m_actions.size());
            return combo;
        });
        return mode;
    }

private:
    // A list is a count byte followed by its elements, so it holds at most 255; a count of zero
    // adds nothing. Elements are appended, so the list should start out empty.
    template <class T, class Read> void ReadList(BXList<T>& list, Read read) {
        for (uint8_t left = m_reader.Read<uint8_t>(); left > 0; --left) list.Add(read());
    }
    int32_t ReadTask() { return Checked(m_reader.Read<uint8_t>(), m_tasks); }

    CharacterComboControllerDesc::Action ReadAction() {
        CharacterComboControllerDesc::Action action;
        // `Number` is valid, too: it means "none". The same goes for the inputs.
        action.m_type = static_cast<CharacterComboControllerDesc::ActionType>(Checked(
            m_reader.Read<int8_t>(), static_cast<size_t>(CharacterComboControllerDesc::ActionType::Number) + 1));
        // Read as a signed byte so that -1 survives; the highest index that fits is 127.
        action.m_mayJump = m_reader.Read<int8_t>();
        m_reader.Read(action.m_isLoop);
        m_reader.Read(action.m_power);
        m_reader.Read(action.m_stamina);
        ReadList(action.m_inputs, [&] {
            CharacterComboControllerDesc::ActionInput input;
            // CharacterAction::Number is 19, so the bound passed is 20 and 19 itself is still
            // accepted.
            input.m_input = Checked(m_reader.Read<uint8_t>(), static_cast<size_t>(CharacterAction::Number) + 1);
            m_reader.Read(input.m_requiresComboChain);
            ReadList(input.m_tasks, [&] {
                const int32_t id = ReadTask();
                return CharacterComboControllerDesc::Task{id, m_reader.Read<uint8_t>()};
            });
            // Throwing here abandons the load of the whole file, not just this input.
            if (input.m_tasks.empty()) throw base::FormatException("An input of a combo has no tasks.");
            input.m_deadGore = ReadGore();
            return input;
        });
        return action;
    }

    // No groups gives nullopt, the counterpart of WriteGore storing a missing gore as an empty
    // list. A DeadGore without groups therefore comes back as nullopt after saving and loading.
    std::optional<CharacterComboControllerDesc::DeadGore> ReadGore() {
        CharacterComboControllerDesc::DeadGore gore;
        ReadList(gore.m_groups, [&] {
            CharacterComboControllerDesc::GoreGroup group;
            m_reader.Read(group.m_goreName);
            m_reader.Read(group.m_minValue);
            m_reader.Read(group.m_goreChance);
            // The order in the file is cutoff, hide, precut, which differs from the order of the
            // fields in GoreGroup.
            for (CharacterPart* parts : {&group.m_cutoff, &group.m_hide, &group.m_precut})
                *parts = static_cast<CharacterPart>(m_reader.Read<int16_t>());
            return group;
        });
        return gore.m_groups.empty() ? std::nullopt : std::optional(std::move(gore));
    }

    base::BinaryReader& m_reader;
    const size_t m_tasks;
};

// Mirrors Reader field by field. A change to the format has to be made in both, and existing files
// have to be written again.
class Writer {
public:
    base::BinaryWriter Out;

    void WriteMode(const CharacterComboControllerDesc::Mode& mode) {
        for (const float number :
             {mode.m_super.m_power, mode.m_super.m_stamina, mode.m_super.m_staminaBurn, mode.m_super.m_amplifier})
            Out.Write(number);
        WriteList(mode.m_super.m_attacks, [&](const CharacterComboControllerDesc::SuperAttack& attack) {
            Out.Write(AsByte(attack.m_startTaskID));
            Out.Write(AsByte(attack.m_endTaskID));
            WriteGore(attack.m_deadGore);
        });
        WriteList(mode.m_combos, [&](const CharacterComboControllerDesc::Combo& combo) {
            WriteList(combo.m_actions,
                      [&](const CharacterComboControllerDesc::Action& action) { WriteAction(action); });
        });
    }

    // Public because SaveAsBin uses it for the list of modes, whose count byte InitFromBin reads
    // itself.
    template <class T, class Write> void WriteList(const BXList<T>& list, Write write) {
        Out.Write(AsByte(list.Count()));
        for (const T& item : list) write(item);
    }

private:
    void WriteAction(const CharacterComboControllerDesc::Action& action) {
        Out.Write(static_cast<int8_t>(action.m_type));
        // The cast keeps -1 intact for the signed read in ReadAction.
        Out.Write(static_cast<int8_t>(action.m_mayJump));
        Out.Write(action.m_isLoop);
        Out.Write(action.m_power);
        Out.Write(action.m_stamina);
        WriteList(action.m_inputs, [&](const CharacterComboControllerDesc::ActionInput& input) {
            Out.Write(AsByte(input.m_input));
            Out.Write(input.m_requiresComboChain);
            WriteList(input.m_tasks, [&](const CharacterComboControllerDesc::Task& task) {
                Out.Write(AsByte(task.m_id));
                Out.Write(AsByte(task.m_startPoint));
            });
            WriteGore(input.m_deadGore);
        });
    }

    void WriteGore(const std::optional<CharacterComboControllerDesc::DeadGore>& gore) {
        // A missing gore becomes an empty list, which takes a single zero byte.
        WriteList(gore ? gore->m_groups : BXList<CharacterComboControllerDesc::GoreGroup>(),
                  [&](const CharacterComboControllerDesc::GoreGroup& group) {
                      Out.Write(group.m_goreName);
                      Out.Write(group.m_minValue);
                      Out.Write(group.m_goreChance);
                      for (const CharacterPart parts : {group.m_cutoff, group.m_hide, group.m_precut})
                          Out.Write(static_cast<int16_t>(parts));
                  });
    }
};

}

const CharacterComboControllerDesc::DeadGore& CharacterComboControllerDesc::DeadGore::MaxGore() {
    using enum CharacterPart;
    // Built on the first call and then shared by all callers. m_minValue keeps its default of 0
    // and the chance is 100, so FindGoreGroup finds this group for any value from 0 up and any
    // percentage up to 100.
    static const DeadGore gore{
        {{.m_goreName = "generic", .m_goreChance = 100, .m_cutoff = Head | LeftArm | RightArm | LeftLeg | RightLeg}}};
    return gore;
}

const CharacterComboControllerDesc::GoreGroup*
CharacterComboControllerDesc::DeadGore::FindGoreGroup(float value, int32_t chance) const {
    // Only the first group whose minimum is reached gets a roll; if the roll fails, lower groups
    // are not tried. With groups of minimum 5 and chance 30, then minimum 0 and chance 100, a
    // value of 6 with a roll of 50 gives nullptr, while a value of 3 gives the second group. This
    // relies on the groups being sorted by falling minimum.
    for (const GoreGroup& group : m_groups)
        if (group.m_minValue <= value) return group.m_goreChance >= chance ? &group : nullptr;
    return nullptr;
}

int32_t CharacterComboControllerDesc::GetArmingTypeNumber(CharacterViewType type) {
    // Types that are neither a player's nor an NPC's have no combos, so they end in an exception
    // instead of a count.
    if (!IsPlayerAI(type) && !IsNPC(type)) throw base::Exception(UnknownType(type));
    return 2;
}
int32_t CharacterComboControllerDesc::GetArmingTypeByName(CharacterViewType type, std::string_view name) {
    // Called before the name is looked at, so an unsupported type throws even with a valid name.
    // The result, 2, is one past the last mode and serves as the invalid index below.
    const int32_t modeCount = GetArmingTypeNumber(type);
    if (name == "Torch") return 1;
    if (name == "Main") return 0;
    BX::Core::Assert::Throw(base::Format("Unknown arming type name '{0}'!", name));
    return modeCount; // an invalid index
}

void CharacterComboControllerDesc::Init(CharacterViewType type) {
    InitFromBin(type);
    CollectAttackTasks();
}

void CharacterComboControllerDesc::InitFromBin(CharacterViewType type) {
    // Has to come before Load, because GetBinPath builds the path from m_type.
    m_type = type;
    const size_t tasks = CharacterLocomotionManager::Instance().GetLocomotionDesc(type).GetTasks().size();
    const base::Bytes bytes = DataFiles::Load(GetBinPath());
    base::BinaryReader data(bytes);
    Reader reader(data, tasks);
    const uint8_t modes = data.Read<uint8_t>();
    // The count in the file must match the number of arming types, since callers use the arming
    // type as an index into the modes.
    if (modes != GetArmingTypeNumber(type))
        throw base::FormatException(base::Format("Unexpected number of combo modes: {0}.", modes));
    // A wrong count throws before this point and keeps the old modes. If ReadMode throws later,
    // the modes read so far remain.
    m_modes.Clear();
    for (uint8_t mode = 0; mode < modes; ++mode) m_modes.Add(reader.ReadMode());
}

// Rebuilds the set from scratch; a task used by several combos appears in it once. Super attacks
// contribute their end task only, so CheckAttackMarkers does not ask for attack markers on their
// start tasks.
void CharacterComboControllerDesc::CollectAttackTasks() {
    m_attackTasks.clear();
    for (const Mode& mode : m_modes) {
        for (const Combo& combo : mode.m_combos)
            for (const Action& action : combo.m_actions)
                for (const ActionInput& input : action.m_inputs)
                    for (const Task& task : input.m_tasks) m_attackTasks.insert(task.m_id);
        for (const SuperAttack& attack : mode.m_super.m_attacks) m_attackTasks.insert(attack.m_endTaskID);
    }
}

std::string CharacterComboControllerDesc::GetBinPath() const { return DataFiles::PathOf(m_type, "combo.bytes"); }
std::string CharacterComboControllerDesc::GetXmlPath() const { return DataFiles::XmlPathOf(m_type, "combo.xml"); }

void CharacterComboControllerDesc::SaveAsBin() const {
    // Without this, saving an object that was never loaded would replace the file with an empty
    // table.
    if (m_modes.empty()) return;
    Writer writer;
    writer.WriteList(m_modes, [&](const Mode& mode) { writer.WriteMode(mode); });
    DataFiles::Save(GetBinPath(), writer.Out);
    Logger::Log(base::Format("CharacterComboControllerDesc '{0}' saved to '{1}'!", m_type, GetBinPath()));
}

// An animation passes if it has both the start and the end marker of at least one of left, right
// or flesh, and none of the hit markers. A left start with a right end is not a pair and fails.
// The loop goes on after a failure, so one call logs every wrong animation.
bool CharacterComboControllerDesc::CheckAttackMarkers() const {
    const auto& tasks = CharacterLocomotionManager::Instance().GetLocomotionDesc(m_type).GetTasks();
    bool areCorrect = true;
    for (const int32_t id : m_attackTasks) {
        // The ID is used directly as an index; InitFromBin checked it against the size of this
        // same list.
        const AnimMarkers& markers = tasks[id]->m_markers;
        const auto hasMarker = [&](const char* name) { return markers.GetMarkerID(name) >= 0; };
        const bool hasAttackMarkers = (hasMarker("mrk_attack_left_start") && hasMarker("mrk_attack_left_end")) ||
                                      (hasMarker("mrk_attack_right_start") && hasMarker("mrk_attack_right_end")) ||
                                      (hasMarker("mrk_attack_flesh_start") && hasMarker("mrk_attack_flesh_end"));
        const bool hasHitMarkers = hasMarker("mrk_hit_start") || hasMarker("mrk_hit_end") ||
                                   hasMarker("mrk_hit_left_start") || hasMarker("mrk_hit_left_end");
        if (hasAttackMarkers && !hasHitMarkers) continue;
        Logger::Log(base::Format("Wrong attack's markers in animation '{0}'", markers.GetAnimPath()));
        areCorrect = false;
    }
    return areCorrect;
}
