#include "core/diagnostics/Assert.h"
#include "game/battle/combat/Punchable.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/animation/ComboData.h"
#include "game/characters/animation/DataFiles.h"
#include "game/characters/locomotion/CharacterStateControllerHuman.h"

using Data = CharacterComboControllerDesc;
using DataFiles::Attribute, DataFiles::Child;

namespace {

class Source {
public:
    explicit Source(CharacterViewType type)
        : m_type(type), m_locomotion(CharacterLocomotionManager::Instance().GetLocomotionDesc(type)) {}

    Data::Mode ParseMode(const pugi::xml_node& node) const {
        Data::Mode mode;
        for (const pugi::xml_node& section : node) {
            const std::string name = section.name();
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
    int32_t TaskId(const pugi::xml_node& node) const {
        return DataFiles::Checked(m_locomotion.GetTaskIDByName(Attribute<std::string>(node, "Name")),
                                  m_locomotion.GetTasks().size());
    }

    Data::SuperAttacks ParseSuperAttacks(const pugi::xml_node& node) const {
        Data::SuperAttacks super{.m_power = Attribute<float>(node, "Power"),
                                 .m_stamina = Attribute<float>(node, "Stamina"),
                                 .m_staminaBurn = Attribute<float>(node, "StaminaBurn"),
                                 .m_amplifier = Attribute<float>(node, "Amplifier")};
        for (const pugi::xml_node& attack : node)
            super.m_attacks.Add(
                {TaskId(Child(attack, "StartTask")), TaskId(Child(attack, "EndTask")), ParseDeadGore(attack)});
        return super;
    }

    Data::Combo ParseCombo(const pugi::xml_node& node) const {
        Data::Combo combo;
        for (const pugi::xml_node& action : node) {
            Data::Action& added = combo.m_actions.Add({});
            if (const pugi::xml_attribute type = action.attribute("Type"))
                added.m_type = GetActionTypeByName(type.value());
            added.m_mayJump = Attribute<int32_t>(action, "MayJumpToAction", -1);
            added.m_isLoop = Attribute<bool>(action, "LoopAction", false);
            added.m_power = Attribute<float>(action, "Power");
            added.m_stamina = Attribute<float>(action, "Stamina");
            for (const pugi::xml_node& input : action) added.m_inputs.Add(ParseInput(input));
        }
        return combo;
    }

    Data::ActionInput ParseInput(const pugi::xml_node& node) const {
        if (m_type == CharacterViewType::Priest)
            throw base::Exception(base::Format("Unknown CharacterType '{0}'!", m_type));
        Data::ActionInput input;
        input.m_input =
            static_cast<int32_t>(CharacterStateControllerHuman::GetActionByName(Attribute<std::string>(node, "Name")));
        input.m_requiresComboChain = Attribute<bool>(node, "RequiresComboChain", false);
        for (const pugi::xml_node& task : Child(node, "Tasks"))
            input.m_tasks.Add({TaskId(task), Attribute<int32_t>(task, "StartPoint")});
        input.m_deadGore = ParseDeadGore(node);
        return input;
    }

    static Data::ActionType GetActionTypeByName(const std::string& name) {
        const auto type = base::TryParseEnum<Data::ActionType>(name);
        if (!type || *type == Data::ActionType::Number)
            throw base::Exception(base::Format("Unknown action type name '{0}'!", name));
        return *type;
    }

    static std::optional<Data::DeadGore> ParseDeadGore(const pugi::xml_node& node) {
        const pugi::xml_node gore = node.child("DeadGore");
        if (!gore) return std::nullopt;
        Data::DeadGore parsed;
        for (const pugi::xml_node& group : gore) {
            Data::GoreGroup& added =
                parsed.m_groups.Add({.m_goreName = Attribute<std::string>(group, "GoreName"),
                                     .m_minValue = Attribute<float>(group, "MinValue"),
                                     .m_goreChance = Attribute<uint8_t>(group, "GoreChance", 100)});
            for (const pugi::xml_node& part : group)
                PartsOf(added, part.name()) |= Punchable::GetPartTypeByName(Attribute<std::string>(part, "Value"));
        }
        return parsed;
    }
    static CharacterPart& PartsOf(Data::GoreGroup& group, const std::string& name) {
        if (name == "PartCutoff") return group.m_cutoff;
        if (name == "PartPrecut") return group.m_precut;
        if (name == "PartHide") return group.m_hide;
        throw base::Exception("Unknown gore type '" + name + "'");
    }

    const CharacterViewType m_type;
    const CharacterLocomotionDesc& m_locomotion;
};

}

void Data::InitFromXML(CharacterViewType type) {
    m_type = type;
    m_modes.Clear();
    for (int32_t mode = 0; mode < GetArmingTypeNumber(type); ++mode) m_modes.Add({});
    const Source source(type);
    const pugi::xml_document document = DataFiles::LoadXml(DataFiles::PathOf(type, "combo.xml"));
    for (const pugi::xml_node& mode : Child(document, "Combos"))
        m_modes[GetArmingTypeByName(type, Attribute<std::string>(mode, "Name"))] = source.ParseMode(mode);
    CollectAttackTasks();
}
