#include "core/diagnostics/Assert.h"
#include "game/characters/animation/AnimationSystem.h"
#include "game/characters/animation/DataFiles.h"

using BX::Core::Assert;
using DataFiles::Attribute, DataFiles::Child;

class AnimationSystemXml {
public:
    AnimationSystemXml(CharacterLocomotionDesc& desc, const pugi::xml_node& system)
        : m_desc(desc), m_system(system),
          m_layer(Child(system, "Layers").find_child_by_attribute("Layer", "Name", "General")) {}

    void ReadTasks() {
        for (const pugi::xml_node& node : Child(m_layer, "Tasks")) {
            const auto task = base::Make<CharacterTaskDesc>();
            task->m_id = m_desc.m_tasks.Count();
            task->m_name = Attribute<std::string>(node, "Name");
            task->m_type = CharacterTaskDesc::GetTaskTypeByName(Attribute<std::string>(node, "type"));
            task->m_canBreak = CanBreak(node);
            task->m_loadingPolicy =
                CharacterTaskDesc::GetLoadingPolicyByName(Attribute<std::string>(node, "LoadingPolicy"));
            task->m_tag = m_desc.GetTagByName(Attribute<std::string>(Child(Child(node, "Groups"), "Group"), "Name"));
            BXList<std::string> paths;
            for (const pugi::xml_node& animation : Child(node, "Animations"))
                paths.Add(Attribute<std::string>(animation, "path"));
            m_desc.SetAnimations(*task, std::move(paths));
            m_desc.m_tasks.Add(task);
        }
        m_desc.m_initTask = m_desc.GetTaskByName(Attribute<std::string>(Child(m_layer, "InitTask"), "Name"));
        m_desc.m_matrix = std::make_unique<MatrixRelation>(m_desc.m_tasks.Count(),
                                                           SwitchingTime(Child(m_system, "DefaultCurveDamper")));
    }

    void ReadRelations() {
        for (const pugi::xml_node& node : Child(m_layer, "Relations")) {
            const int32_t from = TaskId(node, "From"), to = TaskId(node, "To");
            const std::string type = Attribute<std::string>(node, "type");
            if (type == "Blend")
                ReadBlend(node, m_desc.m_matrix->AddRelation(from, to).GetBlend());
            else if (type == "Transit")
                ReadTransit(node, from, to);
            else
                Assert::Throw("Unknown type of relation '" + type + "'");
        }
        CheckRelations();
        for (const auto& [pair, sets] : m_transits) AddTransits(pair.first, pair.second, sets);
    }

private:
    struct Transit {
        std::string m_animPath;
        bool m_canBreak = true;
        int32_t m_point = 0;
        int32_t m_transitStart = 0;
        int32_t m_zone = 0;
    };
    using TransitSets = BXList<BXList<Transit>>; // for each set of animations

    static bool CanBreak(const pugi::xml_node& node) {
        return Attribute<bool>(Child(Child(node, "Params"), "CanBreak"), "Value");
    }
    static float SwitchingTime(const pugi::xml_node& damper) {
        return Attribute<float>(Child(damper, "SwitchingTime"), "Value");
    }
    float Damper(const pugi::xml_node& node, const char* name) const {
        const pugi::xml_node damper = node.child(name);
        return damper ? SwitchingTime(damper) : m_desc.m_matrix->GetDefaultDamper();
    }
    int32_t TaskId(const pugi::xml_node& node, const char* name) const {
        return DataFiles::Checked(m_desc.GetTaskIDByName(Attribute<std::string>(node, name)), m_desc.m_tasks.size());
    }

    void ReadBlend(const pugi::xml_node& node, TaskRelation::Blend& blend) const {
        blend.m_damper = Damper(node, "CurveDamper");
        blend.m_sync = Attribute<bool>(node, "Sync", false);
        blend.m_syncName = Attribute<std::string>(node, "SyncName", "");
        blend.m_startPoint = Attribute<int32_t>(node, "StartPoint", 0);
    }

    /// Several elements may give transits between the same tasks.
    void ReadTransit(const pugi::xml_node& node, int32_t from, int32_t to) {
        TaskRelation& relation = m_desc.m_matrix->Entry(from, to);
        if (!relation.IsTransit()) relation.ConvertToTransit();
        TaskRelation::TransitSet& set = relation.GetTransitSet();
        set.m_damperBegin = Damper(node, "CurveDamperBegin");
        set.m_damperEnd = Damper(node, "CurveDamperEnd");
        for (const pugi::xml_node& breaking : node.child("BreakDampers"))
            set.m_breakDampers.Set(TaskId(breaking, "BreakingTask"), SwitchingTime(breaking));

        TransitSets& sets = m_transits[{from, to}];
        const int32_t index = DataFiles::AsByte(Attribute<int32_t>(node, "AnimationsSet", 0));
        while (sets.Count() <= index) sets.Add({});
        sets[index].Add({Attribute<std::string>(node, "path"), CanBreak(node), Attribute<int32_t>(node, "Point", 0),
                         Attribute<int32_t>(node, "TransitStart", 0), Attribute<int32_t>(node, "Zone", 0)});
    }

    void CheckRelations() const {
        for (const auto& [pair, sets] : m_transits)
            for (int32_t set = 1; set < sets.Count(); ++set)
                if (sets[set].size() != sets[0].size())
                    Assert::Throw(base::Format("Transit from '{0}' to '{1}'. Number of objects ({2}) in a mode '{3}' "
                                               "different from the number of objects ({4}) in the default mode '{5}'!",
                                               m_desc.m_tasks[pair.first]->m_name, m_desc.m_tasks[pair.second]->m_name,
                                               sets[set].size(), set, sets[0].size(), 0));
    }

    void AddTransits(int32_t from, int32_t to, const TransitSets& sets) {
        for (size_t number = 0; number < sets[0].size(); ++number) {
            const Transit& first = sets[0][number];
            BXList<std::string> paths;
            for (const BXList<Transit>& set : sets)
                if (number < set.size()) paths.Add(set[number].m_animPath);
            const int32_t id = m_desc.m_transitTasks.Count();
            m_desc.AddTransit(from, to, first.m_zone, std::move(paths))->m_canBreak = first.m_canBreak;
            m_desc.m_matrix->Entry(from, to).GetTransitSet().m_set.Add(
                {id, first.m_point, first.m_transitStart, first.m_zone});
        }
    }

    CharacterLocomotionDesc& m_desc;
    const pugi::xml_node m_system;
    const pugi::xml_node m_layer;
    std::map<std::pair<int32_t, int32_t>, TransitSets> m_transits; // in the order of the tasks
};

void CharacterLocomotionDesc::InitFromXML(CharacterViewType type) {
    m_type = type;
    InitAssetArchive();
    const pugi::xml_document document = DataFiles::LoadXml(DataFiles::PathOf(type, "animation_system.xml"));
    AnimationSystemXml source(*this, Child(document, "AnimationSystem"));
    source.ReadTasks();
    source.ReadRelations();
}
