/*
 * Builds an animation system from its XML document, using the layer named "General". Tasks are
 * read first, because relations name them and fall back to the default damper that is read along
 * with them. Blends go straight into the matrix. Transits are collected by pair of tasks and
 * animation set, and become transit tasks only when all relations are read, as the animations of
 * one transit can be spread over several elements.
 */
#include "core/diagnostics/Assert.h"
#include "game/characters/animation/AnimationSystem.h"
#include "game/characters/animation/DataFiles.h"

using base::XmlElement;
using BX::Core::Assert;

class AnimationSystemXml {
public:
    // Only references to the description and the document are kept, so both must outlive this
    // object. FindLayer throws if the layer is missing, so no reader exists without one.
    AnimationSystemXml(CharacterLocomotionDesc& desc, const XmlElement& system)
        : m_desc(desc), m_system(system), m_layer(FindLayer(system)) {}

    void ReadTasks() {
        for (const XmlElement& node : m_layer.Child("Tasks").Children) {
            const auto task = base::Make<CharacterTaskDesc>();
            // The count before Add is the index that the task is about to get, so IDs run from 0
            // in document order.
            task->m_id = m_desc.m_tasks.Count();
            task->m_name = node.Attribute("Name");
            task->m_type = CharacterTaskDesc::GetTaskTypeByName(node.Attribute("type"));
            task->m_canBreak = CanBreak(node);
            task->m_loadingPolicy = CharacterTaskDesc::GetLoadingPolicyByName(node.Attribute("LoadingPolicy"));
            // Which tags are known depends on the character type, so m_type must be set by now.
            task->m_tag = m_desc.GetTagByName(node.Child("Groups").Child("Group").Attribute("Name"));
            BXList<std::string> paths;
            // The position of an animation here is the number of its animation set.
            for (const XmlElement& animation : node.Child("Animations").Children)
                paths.Add(animation.Attribute("path"));
            m_desc.SetAnimations(*task, std::move(paths));
            m_desc.m_tasks.Add(task);
        }
        // The lookup searches m_tasks, so it has to wait until the loop has added them all.
        m_desc.m_initTask = m_desc.GetTaskByName(m_layer.Child("InitTask").Attribute("Name"));
        m_desc.m_matrix = std::make_unique<MatrixRelation>(m_desc.m_tasks.Count(),
                                                           SwitchingTime(m_system.Child("DefaultCurveDamper")));
    }

    void ReadRelations() {
        for (const XmlElement& node : m_layer.Child("Relations").Children) {
            const int32_t from = TaskId(node, "From"), to = TaskId(node, "To");
            const std::string type = node.Attribute("type");
            // AddRelation throws if the pair already has a relation, so a blend can't repeat a
            // pair or follow a transit for it. Transits use GetOrAddRelation instead, because
            // several elements may describe one pair.
            if (type == "Blend")
                ReadBlend(node, m_desc.m_matrix->AddRelation(from, to).GetBlend());
            else if (type == "Transit")
                ReadTransit(node, from, to);
            else
                Assert::Throw("Unknown type of relation '" + type + "'");
        }
        CheckRelations();
        // The map is sorted by the first task, then the second, so the indexes of the transit
        // tasks don't depend on how the document orders different pairs.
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
    using TransitSets = BXList<BXList<Transit>>; // one entry per animation set

    static const XmlElement& FindLayer(const XmlElement& system) {
        for (const XmlElement& layer : system.Child("Layers").Children)
            if (layer.Name == "Layer" && layer.Attribute("Name", std::string()) == "General") return layer;
        throw base::FormatException("There is no layer 'General'.");
    }
    static bool CanBreak(const XmlElement& node) {
        return node.Child("Params").Child("CanBreak").Attribute<bool>("Value");
    }
    static float SwitchingTime(const XmlElement& damper) {
        return damper.Child("SwitchingTime").Attribute<float>("Value");
    }
    float Damper(const XmlElement& node, const char* name) const {
        const XmlElement* damper = node.FindChild(name);
        // The default comes from the matrix, which ReadTasks creates, so this can't be used before
        // it.
        return damper ? SwitchingTime(*damper) : m_desc.m_matrix->GetDefaultDamper();
    }
    int32_t TaskId(const XmlElement& node, const char* name) const {
        // For an unknown name, GetTaskIDByName logs and returns -1. Checked stops it here, before
        // it is used as an index or as part of a matrix key.
        return DataFiles::Checked(m_desc.GetTaskIDByName(node.Attribute<std::string>(name)), m_desc.m_tasks.size());
    }

    void ReadBlend(const XmlElement& node, TaskRelation::Blend& blend) const {
        blend.m_damper = Damper(node, "CurveDamper");
        blend.m_sync = node.Attribute<bool>("Sync", false);
        blend.m_syncName = node.Attribute<std::string>("SyncName", "");
        blend.m_startPoint = node.Attribute<int32_t>("StartPoint", 0);
    }

    /// Several elements can define transits between the same tasks.
    void ReadTransit(const XmlElement& node, int32_t from, int32_t to) {
        TaskRelation& relation = m_desc.m_matrix->GetOrAddRelation(from, to);
        // Converting again would replace the set and lose the break dampers of earlier elements
        // for this pair.
        if (!relation.IsTransit()) relation.ConvertToTransit();
        TaskRelation::TransitSet& set = relation.GetTransitSet();
        // Each element for the pair overwrites both dampers, with the default if it has none, so
        // the last element decides. Break dampers add up over the elements.
        set.m_damperBegin = Damper(node, "CurveDamperBegin");
        set.m_damperEnd = Damper(node, "CurveDamperEnd");
        if (const XmlElement* dampers = node.FindChild("BreakDampers"))
            for (const XmlElement& breaking : dampers->Children)
                set.m_breakDampers.Set(TaskId(breaking, "BreakingTask"), SwitchingTime(breaking));

        TransitSets& sets = m_transits[{from, to}];
        // Sets are created up to the index: if the first element has AnimationsSet 2, the list
        // grows to three, with 0 and 1 still empty. The limit to a byte bounds this growth.
        const int32_t index = DataFiles::AsByte(node.Attribute<int32_t>("AnimationsSet", 0));
        while (sets.Count() <= index) sets.Add({});
        // The values are in the order of Transit's fields, so reordering those changes what is
        // stored.
        sets[index].Add({node.Attribute("path"), CanBreak(node), node.Attribute<int32_t>("Point", 0),
                         node.Attribute<int32_t>("TransitStart", 0), node.Attribute<int32_t>("Zone", 0)});
    }

    /// Only logs animation sets of different sizes: Assert::Throw doesn't throw.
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
        // Turns the lists around, from one per set to one per transit: with {a, b} in set 0 and
        // {c, d} in set 1, the first transit gets the paths {a, c} and the second {b, d}. Set 0
        // decides how many transits there are, and also their zone, points and m_canBreak.
        for (size_t number = 0; number < sets[0].size(); ++number) {
            const Transit& first = sets[0][number];
            BXList<std::string> paths;
            for (const BXList<Transit>& set : sets)
                if (number < set.size()) paths.Add(set[number].m_animPath);
            // Taken before AddTransit, when the count is still the index of the transit to be
            // added. The matrix entry stores this index.
            const int32_t id = m_desc.m_transitTasks.Count();
            m_desc.AddTransit(from, to, first.m_zone, std::move(paths))->m_canBreak = first.m_canBreak;
            m_desc.m_matrix->GetOrAddRelation(from, to).GetTransitSet().m_set.Add(
                {id, first.m_point, first.m_transitStart, first.m_zone});
        }
    }

    CharacterLocomotionDesc& m_desc;
    const XmlElement& m_system;
    const XmlElement& m_layer;
    std::map<std::pair<int32_t, int32_t>, TransitSets> m_transits; // in task order
};

// The type comes first because the archive, the path and the tags depend on it. The document is a
// local that outlives the reader, which holds references into it.
void CharacterLocomotionDesc::InitFromXML(CharacterViewType type) {
    m_type = type;
    InitAssetArchive();
    const XmlElement document = DataFiles::LoadXml(GetAnimationSystemXmlPath());
    AnimationSystemXml source(*this, document);
    source.ReadTasks();
    source.ReadRelations();
}
