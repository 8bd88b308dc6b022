/*
 * Builds the combo description of a character type from its XML source. InitFromXML creates one
 * empty mode for each arming type, lets the parser fill those that the document names, and then
 * collects the attack tasks. The parser descends from modes to combos, actions and inputs, and
 * turns task names into IDs with the locomotion description of the same type, so that description
 * must be available first.
 */
#include "core/diagnostics/Assert.h"
#include "game/battle/combat/ComboData.h"
#include "game/battle/combat/Punchable.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/animation/DataFiles.h"
#include "game/characters/locomotion/CharacterStateControllerHuman.h"

using base::XmlElement;

namespace {

// Keeps a reference to the locomotion description, so a parser must not outlive it. InitFromXML
// uses one only for the duration of a call.
class ComboXmlParser {
public:
    explicit ComboXmlParser(CharacterViewType type)
        : m_type(type), m_locomotion(CharacterLocomotionManager::Instance().GetLocomotionDesc(type)) {}

    // Sections may come in any order. Combos are appended in document order, while a second
    // SuperAttacks section would replace the first.
    CharacterComboControllerDesc::Mode ParseMode(const XmlElement& node) const {
        CharacterComboControllerDesc::Mode mode;
        for (const XmlElement& section : node.Children) {
            const std::string name = section.Name;
            if (name == "Combo")
                mode.m_combos.Add(ParseCombo(section));
            else if (name == "SuperAttacks")
                mode.m_super = ParseSuperAttacks(section);
            else
                BX::Core::Assert::Throw("Unknown section in combo.xml '" + name + "'!");
        }
        return mode;
    }

private:
    // Checked makes a name without a valid task fail while loading, so that no invalid ID gets
    // into the description.
    int32_t TaskId(const XmlElement& node) const {
        return DataFiles::Checked(m_locomotion.GetTaskIDByName(node.Attribute("Name")), m_locomotion.GetTasks().size());
    }

    // The four numbers have no default, so a file has to give them all.
    CharacterComboControllerDesc::SuperAttacks ParseSuperAttacks(const XmlElement& node) const {
        CharacterComboControllerDesc::SuperAttacks super{.m_power = node.Attribute<float>("Power"),
                                                         .m_stamina = node.Attribute<float>("Stamina"),
                                                         .m_staminaBurn = node.Attribute<float>("StaminaBurn"),
                                                         .m_amplifier = node.Attribute<float>("Amplifier")};
        // Each child counts as an attack, whatever its element name. It needs a start and an end
        // task; the gore is optional.
        for (const XmlElement& attack : node.Children)
            super.m_attacks.Add(
                {TaskId(attack.Child("StartTask")), TaskId(attack.Child("EndTask")), ParseDeadGore(attack)});
        return super;
    }

    CharacterComboControllerDesc::Combo ParseCombo(const XmlElement& node) const {
        CharacterComboControllerDesc::Combo combo;
        for (const XmlElement& action : node.Children) {
            // The action is filled in place through this reference. Nothing else may be added to
            // m_actions while it is in use, because growing the list could move the element.
            CharacterComboControllerDesc::Action& added = combo.m_actions.Add({});
            // Without a Type attribute the action keeps the default type of its struct.
            if (const std::string* type = action.FindAttribute("Type")) added.m_type = GetActionTypeByName(*type);
            // -1 means that the action names no other action to jump to.
            added.m_mayJump = action.Attribute<int32_t>("MayJumpToAction", -1);
            added.m_isLoop = action.Attribute<bool>("LoopAction", false);
            added.m_power = action.Attribute<float>("Power");
            added.m_stamina = action.Attribute<float>("Stamina");
            for (const XmlElement& input : action.Children) added.m_inputs.Add(ParseInput(input));
        }
        return combo;
    }

    // The type is tested here and not in the constructor, so a priest's file fails only when it
    // contains an input.
    CharacterComboControllerDesc::ActionInput ParseInput(const XmlElement& node) const {
        if (m_type == CharacterViewType::Priest) // priests have no attacks
            throw base::Exception(base::Format("Unknown CharacterType '{0}'!", m_type));
        CharacterComboControllerDesc::ActionInput input;
        input.m_input = static_cast<int32_t>(CharacterStateControllerHuman::GetActionByName(node.Attribute("Name")));
        input.m_requiresComboChain = node.Attribute<bool>("RequiresComboChain", false);
        // Tasks keep their document order. Each needs a StartPoint, for which there is no default.
        for (const XmlElement& task : node.Child("Tasks").Children)
            input.m_tasks.Add({TaskId(task), task.Attribute<int32_t>("StartPoint")});
        input.m_deadGore = ParseDeadGore(node);
        return input;
    }

    // Number is a valid enumerator for the parser but not an action type, so it is rejected like
    // an unknown name.
    static CharacterComboControllerDesc::ActionType GetActionTypeByName(const std::string& name) {
        const auto type = base::TryParseEnum<CharacterComboControllerDesc::ActionType>(name);
        if (!type || *type == CharacterComboControllerDesc::ActionType::Number)
            throw base::Exception(base::Format("Unknown action type name '{0}'!", name));
        return *type;
    }

    // Serves both inputs and super attacks. No DeadGore element gives nullopt, whereas an empty
    // one gives a value without groups.
    static std::optional<CharacterComboControllerDesc::DeadGore> ParseDeadGore(const XmlElement& node) {
        const XmlElement* gore = node.FindChild("DeadGore");
        if (!gore) return std::nullopt;
        CharacterComboControllerDesc::DeadGore parsed;
        for (const XmlElement& group : gore->Children) {
            // A group without GoreChance gets 100. The reference stays valid for the inner loop,
            // which adds no groups.
            CharacterComboControllerDesc::GoreGroup& added =
                parsed.m_groups.Add({.m_goreName = group.Attribute("GoreName"),
                                     .m_minValue = group.Attribute<float>("MinValue"),
                                     .m_goreChance = group.Attribute<uint8_t>("GoreChance", 100)});
            // The element name selects one of the three masks and Value names the part. Parts are
            // combined by OR, so two PartHide elements put both of their parts into m_hide.
            for (const XmlElement& part : group.Children)
                PartsOf(added, part.Name) |= Punchable::GetPartTypeByName(part.Attribute("Value"));
        }
        return parsed;
    }
    // Returns a reference into the group, so that the caller can add parts to the chosen mask.
    static CharacterPart& PartsOf(CharacterComboControllerDesc::GoreGroup& group, const std::string& name) {
        if (name == "PartCutoff") return group.m_cutoff;
        if (name == "PartPrecut") return group.m_precut;
        if (name == "PartHide") return group.m_hide;
        throw base::Exception("Unknown gore type '" + name + "'");
    }

    const CharacterViewType m_type;
    const CharacterLocomotionDesc& m_locomotion;
};

}

void CharacterComboControllerDesc::InitFromXML(CharacterViewType type) {
    m_type = type;
    m_modes.Clear();
    // The modes must exist before the loop below assigns to them by index. An arming type that the
    // document leaves out keeps its empty mode.
    for (int32_t mode = 0; mode < GetArmingTypeNumber(type); ++mode) m_modes.Add({});
    const ComboXmlParser parser(type);
    const XmlElement document = DataFiles::LoadXml(GetXmlPath());
    for (const XmlElement& mode : document.Children)
        m_modes[GetArmingTypeByName(type, mode.Attribute("Name"))] = parser.ParseMode(mode);
    // Comes after the loop, so that it sees the modes of the whole document.
    CollectAttackTasks();
}
