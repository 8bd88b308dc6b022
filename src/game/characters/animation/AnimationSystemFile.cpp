/*
 * Loads an animation system from its binary file and saves it in the same format. Reader and
 * writer go through three sections in the same order: tasks with the initial task and default
 * damper, then blends, then transits. Nothing in the file names a field, so a change to the order
 * or size of one must be made on both sides. Tasks come first because the later sections refer to
 * them by one-byte index and check their markers.
 */
#include "game/characters/animation/AnimationSystem.h"
#include "game/characters/animation/DataFiles.h"

using DataFiles::AsByte, DataFiles::Checked;

// Validates everything in the file, because the code that plays the tasks uses IDs and indexes without checking them.

class AnimationSystemReader {
public:
    AnimationSystemReader(CharacterLocomotionDesc& desc, base::BinaryReader& reader) : m_desc(desc), m_reader(reader) {}

    void ReadTasks() {
        // The count is a single byte, so a file holds at most 255 tasks. A task's ID isn't stored:
        // it is its position in the file.
        for (int32_t left = m_reader.Read<uint8_t>(), id = 0; left > 0; --left, ++id) {
            const auto task = base::Make<CharacterTaskDesc>();
            task->m_id = id;
            m_reader.Read(task->m_name);
            task->m_type = ReadEnum<CharacterTaskDesc::Type>();
            m_reader.Read(task->m_canBreak);
            task->m_loadingPolicy = ReadEnum<CharacterTaskDesc::LoadingPolicy>();
            m_reader.Read(task->m_tag);
            m_desc.SetAnimations(*task, ReadPaths(m_reader.Read<uint8_t>()));
            m_desc.m_tasks.Add(task);
        }
        // Runs after the loop because the index is checked against the complete list. The matrix
        // needs the final number of tasks as well, to tell task IDs from transit IDs.
        m_desc.m_initTask = m_desc.m_tasks[Checked(m_reader.Read<int32_t>(), m_desc.m_tasks.size())];
        m_desc.m_matrix = std::make_unique<MatrixRelation>(m_desc.m_tasks.Count(), m_reader.Read<float>());
    }

    void ReadBlends() {
        MatrixRelation& matrix = *m_desc.m_matrix;
        // An entry has two task bytes and a four-byte float, so 6 bytes; the two lists below have
        // only the task bytes. A pair can be in several lists, since each call changes one field
        // of the same relation. A pair that is only in a later list keeps the default damper.
        ReadPairs(6, [&](int32_t from, int32_t to) { matrix.AddRelationDamper(from, to, m_reader.Read<float>()); });
        ReadPairs(2, [&](int32_t from, int32_t to) { matrix.AddRelationSync(from, to, 1); });
        // In these pairs, the second task begins at a start point. The file doesn't store its number: it is always 1.
        ReadPairs(2, [&](int32_t from, int32_t to) {
            // Index 1 must exist, so the second task needs at least two start points.
            Checked(1, m_desc.m_tasks[to]->m_markers.GetStartPoints().size());
            matrix.AddRelationStartPoint(from, to, 1);
        });
    }

    void ReadTransits() {
        const size_t transitTasks = m_reader.ReadCount(3); // each takes at least 3 bytes
        // The 12 bytes are those of a set without transits: two task bytes, two four-byte dampers
        // and two count bytes.
        ReadPairs(12, [&](int32_t from, int32_t to) { ReadTransitSet(from, to); });
        // The transits are created while the sets are read, so the total stored at the front can
        // only be compared at the end.
        if (m_desc.m_transitTasks.size() != transitTasks)
            throw base::FormatException(
                base::Format("Found {0} transits instead of {1}.", m_desc.m_transitTasks.size(), transitTasks));
    }

private:
    /// The value E::Number is valid, too: it means none.
    template <class E> E ReadEnum() {
        // The bound is exclusive, hence the + 1. Type has four kinds before Number, so the bytes 0
        // to 4 pass and 5 doesn't.
        return static_cast<E>(Checked(m_reader.Read<uint8_t>(), static_cast<size_t>(E::Number) + 1));
    }
    BXList<std::string> ReadPaths(uint8_t count) {
        BXList<std::string> paths;
        for (uint8_t i = 0; i < count; ++i) paths.Add(m_reader.Read<std::string>());
        return paths;
    }
    int32_t ReadTask() { return Checked(m_reader.Read<uint8_t>(), m_desc.m_tasks.size()); }
    /// Reads a list of entries of at least `entrySize` bytes. Each starts with two tasks, and `read` reads the rest.
    template <class Read> void ReadPairs(size_t entrySize, Read read) {
        for (size_t left = m_reader.ReadCount(entrySize); left > 0; --left) {
            // Read into a variable first, because C++ doesn't fix the order in which arguments are
            // evaluated: two ReadTask() calls in one argument list could swap the tasks. `read`
            // must consume exactly the rest of its entry, or the next one starts at the wrong
            // byte.
            const int32_t from = ReadTask();
            read(from, ReadTask());
        }
    }

    void ReadTransitSet(int32_t from, int32_t to) {
        TaskRelation& relation = m_desc.m_matrix->GetOrAddRelation(from, to);
        // Starts with an empty set and drops any earlier one, which fits a file where WritePairs
        // lists each pair once.
        relation.ConvertToTransit();
        TaskRelation::TransitSet& set = relation.GetTransitSet();
        m_reader.Read(set.m_damperBegin);
        m_reader.Read(set.m_damperEnd);
        // The number of animations is stored once for the whole set, so each of its transits has
        // the same number of paths.
        const uint8_t animationSets = m_reader.Read<uint8_t>();
        for (uint8_t left = m_reader.Read<uint8_t>(); left > 0; --left) {
            // The index is taken before AddTransit appends the task: with 7 transits in the list,
            // the new one gets index 7.
            TaskRelation::TransitCached transit{.m_transitTaskID = m_desc.m_transitTasks.Count()};
            transit.m_point = m_reader.Read<uint8_t>();
            transit.m_transitStart = m_reader.Read<uint8_t>();
            transit.m_zone = m_reader.Read<uint8_t>();
            const auto task = m_desc.AddTransit(from, to, transit.m_zone, ReadPaths(animationSets));
            // The checks come after AddTransit because the start marker is looked up in the
            // markers that it loads. The zone is checked even if it is 0, so the first task needs
            // at least one. A point or start of 0 is accepted without any markers.
            Checked(transit.m_zone, m_desc.m_tasks[from]->m_markers.GetTransits().size());
            if (transit.m_point) Checked(transit.m_point, m_desc.m_tasks[to]->m_markers.GetFromTransitPoints().size());
            if (transit.m_transitStart) Checked(transit.m_transitStart, task->m_markers.GetStartPoints().size());
            set.m_set.Add(transit);
        }
    }

    CharacterLocomotionDesc& m_desc;
    base::BinaryReader& m_reader;
};

// The type is set first, since the archive, the file path and the placeholder animation are
// derived from it. Tasks and transits are appended to the lists, so the object must not have been
// loaded before.
void CharacterLocomotionDesc::InitFromBin(CharacterViewType type) {
    m_type = type;
    InitAssetArchive();
    const base::Bytes bytes = DataFiles::Load(GetAnimationSystemBinPath());
    base::BinaryReader reader(bytes);
    AnimationSystemReader file(*this, reader);
    file.ReadTasks();
    file.ReadBlends();
    file.ReadTransits();
}

class AnimationSystemWriter {
public:
    explicit AnimationSystemWriter(const CharacterLocomotionDesc& desc) : m_desc(desc) {}
    const base::BinaryWriter& Written() const { return m_writer; }

    void WriteTasks() {
        WriteByte(m_desc.m_tasks.Count());
        for (const base::Ref<CharacterTaskDesc>& task : m_desc.m_tasks) {
            m_writer.Write(task->m_name);
            WriteByte(static_cast<int32_t>(task->m_type));
            m_writer.Write(task->m_canBreak);
            WriteByte(static_cast<int32_t>(task->m_loadingPolicy));
            m_writer.Write(task->m_tag);
            // ReadTasks needs this count to know how many names follow, so WriteAnimations must
            // write exactly one for each arrow.
            WriteByte(task->m_arrows.Count());
            WriteAnimations(*task);
        }
        m_writer.Write(m_desc.m_initTask->m_id);
        m_writer.Write(m_desc.m_matrix->GetDefaultDamper());
    }

    void WriteBlends() {
        // A pair without an entry yields the default relation, which has this damper, no sync and
        // no start point, so it passes none of the three filters. A pair with an entry equal to
        // the default is left out too and reads back the same.
        const float damper = m_desc.m_matrix->GetDefaultDamper();
        const auto write = [this](auto isWanted, auto writeRest) {
            WritePairs(
                [&](const TaskRelation& relation) { return relation.IsBlend() && isWanted(relation.GetBlend()); },
                [&](const TaskRelation& relation) { writeRest(relation.GetBlend()); });
        };
        const auto nothing = [](const TaskRelation::Blend&) {};
        write([&](const TaskRelation::Blend& blend) { return blend.m_damper != damper; },
              [&](const TaskRelation::Blend& blend) { m_writer.Write(blend.m_damper); });
        write([](const TaskRelation::Blend& blend) { return blend.m_sync; }, nothing);
        write([](const TaskRelation::Blend& blend) { return blend.m_startPoint != 0; }, nothing);
    }

    void WriteTransits() {
        // ReadTransits compares this total with the number of transits it has found in the sets.
        m_writer.WriteCount(m_desc.m_transitTasks.size());
        WritePairs([](const TaskRelation& relation) { return relation.IsTransit(); },
                   [&](const TaskRelation& relation) { WriteTransitSet(relation.GetTransitSet()); });
    }

private:
    void WriteByte(int32_t value) { m_writer.Write(AsByte(value)); }
    void WriteAnimations(const CharacterTaskDesc& task) {
        // A missing arrow, or one without an animation name, is written as the placeholder, so
        // that the number of names still matches the count before them.
        for (const base::Ref<const ICharacterArrow>& arrow : task.m_arrows)
            m_writer.Write(arrow && !arrow->AnimName().empty() ? arrow->AnimName() : m_desc.NotUsedAnimation());
    }
    template <class Wanted, class Write> void WritePairs(Wanted isWanted, Write writeRest) {
        const int32_t tasks = m_desc.m_tasks.Count();
        // The pairs are collected first because the reader expects their number ahead of the
        // entries. Going through the IDs in order, rather than through the hash map, makes the
        // output independent of the map's order. A task's relation to itself is not written.
        BXList<std::pair<int32_t, int32_t>> pairs;
        for (int32_t from = 0; from < tasks; ++from)
            for (int32_t to = 0; to < tasks; ++to)
                if (from != to && isWanted(m_desc.m_matrix->GetRelation(from, to))) pairs.Add({from, to});
        m_writer.Write(pairs, [&](const std::pair<int32_t, int32_t>& pair) {
            WriteByte(pair.first);
            WriteByte(pair.second);
            writeRest(m_desc.m_matrix->GetRelation(pair.first, pair.second));
        });
    }
    void WriteTransitSet(const TaskRelation::TransitSet& set) {
        m_writer.Write(set.m_damperBegin);
        m_writer.Write(set.m_damperEnd);
        // ReadTransitSet uses this one number for each transit, so all of them need as many arrows
        // as the first. An empty set has no first transit and stores 0.
        WriteByte(set.m_set.empty() ? 0 : TransitTask(set.m_set[0]).m_arrows.Count());
        WriteByte(set.m_set.Count());
        for (const TaskRelation::TransitCached& transit : set.m_set) {
            for (const int32_t index : {transit.m_point, transit.m_transitStart, transit.m_zone}) WriteByte(index);
            WriteAnimations(TransitTask(transit));
        }
    }
    const CharacterTaskDesc& TransitTask(const TaskRelation::TransitCached& transit) const {
        return *m_desc.m_transitTasks[transit.m_transitTaskID];
    }

    const CharacterLocomotionDesc& m_desc;
    base::BinaryWriter m_writer;
};

// Needs a loaded object, because the initial task and the matrix are dereferenced. The whole
// content is built in memory before Save is called.
void CharacterLocomotionDesc::SaveAsBin() const {
    AnimationSystemWriter file(*this);
    file.WriteTasks();
    file.WriteBlends();
    file.WriteTransits();
    DataFiles::Save(GetAnimationSystemBinPath(), file.Written());
    Log(base::Format("CharacterLocomotionDesc '{0}' saved to '{1}'!", m_type, GetAnimationSystemBinPath()));
}
