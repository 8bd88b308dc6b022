#pragma once

#include "game/battle/session/EngineCharacter.h"
#include "game/characters/animation/AnimMarkers.h"
#include "game/data/kinds/CharacterKinds.h"
#include "game/data/util/EngineServices.h"

#include <memory>
#include <unordered_map>

/// The immutable data of a task.
class CharacterTaskDesc : public base::Object {
public:
    // Number means none.
    INNER_ENUM(Type, uint8_t, Looped, Single, Special, Transit, Number)
    INNER_ENUM(LoadingPolicy, uint8_t, Auto, Manual, ManualAutoRelease, Number)

    int32_t m_id = -1; // index in GetTasks(); transits have higher IDs
    bool m_canBreak = true;
    LoadingPolicy m_loadingPolicy = LoadingPolicy::Number;
    std::string m_name;
    int32_t m_tag = 0;
    Type m_type = Type::Number;
    BXList<base::Ref<const ICharacterArrow>> m_arrows; // the movement of each animation: one per animation set
    AnimMarkers m_markers;                             // of the first animation
    std::string ToString() const;

    // Returns Number and logs an assertion for an unknown name.
    static Type GetTaskTypeByName(std::string_view name);
    static LoadingPolicy GetLoadingPolicyByName(std::string_view name);
};

class CharacterTaskTransitDesc : public CharacterTaskDesc {
public:
    int32_t m_toId = -1;
    int32_t m_fromId = -1;
};

/// How one task follows another: by blending or through a transit.
class TaskRelation {
public:
    struct Blend {
        float m_damper = 0;       // how long the blend takes, in seconds
        bool m_sync = false;      // starts at the relative time that the previous task has reached
        std::string m_syncName;   // if set, m_sync uses these markers instead, so that the same foot is on the ground
        int32_t m_startPoint = 0; // the start marker at which the next task begins; 0 means none
    };
    struct TransitCached {
        int32_t m_transitTaskID = 0; // index in GetTransitTasks(), not its m_id
        int32_t m_point = 0;         // where it enters the next task
        int32_t m_transitStart = 0;  // the start marker in its own animation
        int32_t m_zone = 0;          // the part of the previous task in which it can begin
    };
    struct TransitSet {
        BXDictionary<int32_t, float> m_breakDampers; // by the task that interrupts the transit
        float m_damperBegin = 0;
        float m_damperEnd = 0;
        BXList<TransitCached> m_set;
    };

    explicit TaskRelation(float damper) { m_blend.m_damper = damper; }
    void ConvertToTransit() { m_transitsSet = std::make_unique<TransitSet>(); }
    bool IsTransit() const { return m_transitsSet != nullptr; }
    bool IsBlend() const { return !m_transitsSet; }
    Blend& GetBlend() { return m_blend; }
    const Blend& GetBlend() const { return m_blend; }
    TransitSet& GetTransitSet() { return *m_transitsSet; }
    const TransitSet& GetTransitSet() const { return *m_transitsSet; }

private:
    Blend m_blend;
    std::unique_ptr<TransitSet> m_transitsSet;
};

/// The relations between all pairs of tasks. Only pairs that differ from the default are stored.
class MatrixRelation {
public:
    MatrixRelation(int32_t numTasks, float defDamper) : m_numTasks(numTasks), m_defaultRelation(defDamper) {}

    float GetDefaultDamper() const { return m_defaultRelation.GetBlend().m_damper; }
    const TaskRelation& GetRelation(int32_t from, int32_t to) const;
    /// Either ID can be that of a transit.
    float GetDamper(int32_t from, int32_t to) const;
    void AddRelationDamper(int32_t from, int32_t to, float damper) {
        GetOrAddRelation(from, to).GetBlend().m_damper = damper;
    }
    void AddRelationSync(int32_t from, int32_t to, int32_t sync) {
        GetOrAddRelation(from, to).GetBlend().m_sync = sync != 0;
    }
    void AddRelationStartPoint(int32_t from, int32_t to, int32_t startPoint) {
        GetOrAddRelation(from, to).GetBlend().m_startPoint = startPoint;
    }
    /// Throws ArgumentException if the pair already has a relation.
    TaskRelation& AddRelation(int32_t from, int32_t to);
    /// Returns the pair's own relation, not the default.
    TaskRelation& GetOrAddRelation(int32_t from, int32_t to);

private:
    static uint64_t Key(int32_t from, int32_t to) {
        return uint64_t{static_cast<uint32_t>(from)} << 32 | static_cast<uint32_t>(to);
    }

    int32_t m_numTasks;
    TaskRelation m_defaultRelation;
    std::unordered_map<uint64_t, TaskRelation> m_relations;
};

/// The animation system of one character type.
class CharacterLocomotionDesc : public base::Object {
public:
    static constexpr const char* CharArrowSuffix = "_Arrow";

    void InitFromBin(CharacterViewType type);
    void InitFromXML(CharacterViewType type);
    void SaveAsBin() const;

    const BXList<base::Ref<CharacterTaskDesc>>& GetTasks() const { return m_tasks; }
    const BXList<base::Ref<CharacterTaskTransitDesc>>& GetTransitTasks() const { return m_transitTasks; }
    const CharacterTaskDesc& GetInitTask() const { return *m_initTask; }
    const MatrixRelation& GetMatrixRelation() const { return *m_matrix; }
    base::Ptr<ZR_Core::IStreamAsset> GetAssetArchive() const { return m_assetArchive; }
    /// Returns null and logs an assertion for an unknown name.
    base::Ptr<const CharacterTaskDesc> GetTaskByName(std::string_view name) const;
    /// Returns -1 and logs an assertion for an unknown name.
    int32_t GetTaskIDByName(std::string_view name) const;
    /// Returns 0 and logs an assertion for an unknown name.
    int32_t GetTagByName(std::string_view tagName) const;
    /// The placeholder animation for tasks that have none.
    std::string NotUsedAnimation() const;
    std::string GetAnimationSystemBinPath() const;
    std::string GetAnimationSystemXmlPath() const;
    static void Log(const std::string& message);

private:
    void InitAssetArchive();
    /// `paths` has one animation for each animation set.
    void SetAnimations(CharacterTaskDesc& desc, BXList<std::string> paths) const;
    base::Ref<CharacterTaskTransitDesc> AddTransit(int32_t from, int32_t to, int32_t zone, BXList<std::string> paths);

    friend class AnimationSystemReader;
    friend class AnimationSystemWriter;
    friend class AnimationSystemXml;

    CharacterViewType m_type = CharacterViewType::Swordsman;
    base::Ref<ZR_Core::IStreamAsset> m_assetArchive;
    std::unique_ptr<MatrixRelation> m_matrix;
    BXList<base::Ref<CharacterTaskDesc>> m_tasks;
    BXList<base::Ref<CharacterTaskTransitDesc>> m_transitTasks;
    base::Ptr<const CharacterTaskDesc> m_initTask;
};
