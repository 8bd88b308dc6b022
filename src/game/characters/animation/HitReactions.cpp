/*
 * Stores which attack data belongs to a task and which reaction or death task answers a type of
 * hit. Both tables can be read from handwritten XML or from a compact binary file, and SaveAsBin
 * writes the layout that InitFromBin reads, so the two must change together. During a fight,
 * GetSide gives the direction of the enemy, and GetTaskToExec or GetDeadTaskId picks the task. The
 * predicates at the end group hits by type.
 */
#include "game/characters/animation/HitReactions.h"

#include "core/diagnostics/Assert.h"
#include "game/battle/IMainManager.h"
#include "game/characters/Character.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/animation/DataFiles.h"
#include "game/data/util/Utils.h"
#include "logging/Logger.h"

using base::XmlElement;
using BX::Core::Assert, BX::Core::Logger;
using DataFiles::AsByte, DataFiles::Checked;

namespace {

const BXList<base::Ref<CharacterTaskDesc>>& TasksOf(CharacterViewType type) {
    return CharacterLocomotionManager::Instance().GetLocomotionDesc(type).GetTasks();
}
// An empty name is allowed and gives -1, which stands for no task.
int32_t TaskIdOf(CharacterViewType type, const std::string& name) {
    return name.empty() ? -1 : CharacterLocomotionManager::Instance().GetLocomotionDesc(type).GetTaskIDByName(name);
}
/// Also accepts PunchType::Number, which means none.
PunchType ReadPunchType(base::BinaryReader& reader) {
    // The count is one higher than Number, so that Number itself passes.
    return static_cast<PunchType>(Checked(reader.Read<uint8_t>(), static_cast<size_t>(PunchType::Number) + 1));
}

}

// ---- Attacks

base::Ptr<const AttacksInfo::Info> AttacksInfo::GetInfo(int32_t taskId) const {
    // The result points into the map and is not a copy. For an unknown task the caller may get
    // null, if the assertion returns.
    if (const Info* info = m_attacks.Find(taskId)) return info;
    Assert::Throw(base::Format("Unknown attack with task id '{0}'!", taskId));
    return nullptr;
}

std::string AttacksInfo::GetBinPath(CharacterViewType charType) {
    return DataFiles::PathOf(charType, "attacks_info.bytes");
}
std::string AttacksInfo::GetXmlPath(CharacterViewType charType) {
    return DataFiles::XmlPathOf(charType, "attacks_info.xml");
}

void AttacksInfo::InitFromBin(CharacterViewType charType) {
    const size_t tasks = TasksOf(charType).size();
    const base::Bytes bytes = DataFiles::Load(GetBinPath(charType));
    base::BinaryReader reader(bytes);
    // The file starts with the number of records in one byte. A record has four bytes, for task,
    // punch type, an unused value and graphic effect, followed by the sector's range and angle.
    for (uint8_t left = reader.Read<uint8_t>(); left > 0; --left) {
        const int32_t task = Checked(reader.Read<uint8_t>(), tasks);
        Info info;
        info.m_punchType = ReadPunchType(reader);
        // The byte still has to be read, or the fields after it would shift. SaveAsBin writes 0 in
        // its place.
        reader.Read<uint8_t>(); // unused
        // Only the values 0, 1 and 2 are accepted.
        info.m_graphicEffectName = static_cast<AttackGraphicEffectType>(Checked(reader.Read<uint8_t>(), 3));
        reader.Read(info.m_sectorRange);
        reader.Read(info.m_sectorAngle);
        m_attacks.Set(task, info);
    }
}

void AttacksInfo::InitFromXML(CharacterViewType charType) {
    const XmlElement document = DataFiles::LoadXml(GetXmlPath(charType));
    for (const XmlElement& attack : document.Children) {
        // The second argument only selects the type: a missing attribute is an error.
        const auto value = [&]<class T>(const char* name, T) { return attack.Child(name).Attribute<T>("Value"); };
        m_attacks.Set(
            Checked(TaskIdOf(charType, attack.Attribute("TaskName")), TasksOf(charType).size()),
            {.m_graphicEffectName = base::ParseEnum<AttackGraphicEffectType>(value("GraphicEffectType", std::string())),
             .m_punchType = Punchable::GetPunchTypeByName(value("PunchType", std::string())),
             .m_sectorAngle = value("SectorAngle", 1.0f),
             .m_sectorRange = value("SectorRange", 1.0f)});
    }
}

// The content is built in memory and saved at the end, so a value that doesn't fit in a byte
// throws before the existing file is touched.
void AttacksInfo::SaveAsBin(CharacterViewType charType) const {
    base::BinaryWriter writer;
    writer.Write(AsByte(m_attacks.Count()));
    for (const auto& [task, info] : m_attacks) {
        // The order is that of the reads in InitFromBin, with 0 for the unused byte.
        for (const int32_t byte :
             {task, static_cast<int32_t>(info.m_punchType), 0, static_cast<int32_t>(info.m_graphicEffectName)})
            writer.Write(AsByte(byte));
        writer.Write(info.m_sectorRange);
        writer.Write(info.m_sectorAngle);
    }
    DataFiles::Save(GetBinPath(charType), writer);
    Logger::Log(base::Format("AttacksInfo '{0}' saved to '{1}'!", charType, GetBinPath(charType)));
}

// ---- Reactions

void PunchToHitInfo::Init(CharacterViewType charType) {
    InitFromBin(charType);
    // Needs the maps and m_charType, which InitFromBin has just set.
    CollectHitTasks();
}

std::string PunchToHitInfo::GetBinPath() const { return DataFiles::PathOf(m_charType, "punch_to_hit.bytes"); }
std::string PunchToHitInfo::GetXmlPath() const { return DataFiles::XmlPathOf(m_charType, "punch_to_hit.xml"); }

namespace {
// Marks a missing hit reaction in the binary file, where a byte can't hold -1. Death tasks have no
// such mark.
constexpr uint8_t NoTask = 255;
// Indexed by Side, so the order must match that enum. The names are also the element names in the
// XML source.
constexpr const char* SideNames[] = {"Front", "Back", "Left", "Right"};
}

void PunchToHitInfo::InitFromBin(CharacterViewType charType) {
    // Must be set before GetBinPath, which builds the path from it.
    m_charType = charType;
    const size_t tasks = TasksOf(charType).size();
    const base::Bytes bytes = DataFiles::Load(GetBinPath());
    base::BinaryReader reader(bytes);
    const auto readTask = [&] { return Checked(reader.Read<uint8_t>(), tasks); };
    // A hit reaction may be missing, unlike a death task, so 255 is turned back into -1 before the
    // range check.
    const auto readHitTask = [&] {
        const uint8_t task = reader.Read<uint8_t>();
        return task == NoTask ? -1 : Checked(task, tasks);
    };
    for (uint8_t left = reader.Read<uint8_t>(); left > 0; --left) {
        const PunchType type = ReadPunchType(reader);
        // Each side has two bytes, first the reaction to an open hit and then the one to a blocked
        // hit.
        for (int32_t side = Front; side < Numder; ++side) {
            m_punchToHitMap[side].Set(type, readHitTask());
            m_punchToHitBlockMap[side].Set(type, readHitTask());
        }
        BXList<int32_t>* deaths = m_punchToDeadMap.Find(type);
        // The entry is created even if no deaths follow, because SaveAsBin and CollectHitTasks go
        // through the keys of this map to find the punch types.
        if (!deaths) deaths = &m_punchToDeadMap.Add(type, {});
        for (uint8_t count = reader.Read<uint8_t>(); count > 0; --count) deaths->Add(readTask());
    }
    CheckDefault();
}

/// The default reactions are used for hits that have no reaction of their own.
void PunchToHitInfo::CheckDefault() const {
    const int32_t* hit = m_punchToHitMap[Front].Find(PunchType::Default);
    const BXList<int32_t>* deaths = m_punchToDeadMap.Find(PunchType::Default);
    if (!hit || *hit < 0 || !deaths || deaths->empty())
        throw base::FormatException("The default reactions to hits are incomplete.");
}

void PunchToHitInfo::InitFromXML(CharacterViewType charType) {
    m_charType = charType;
    // All four sides must be present as elements, but an empty Value is allowed and stores -1.
    const auto loadStandMode = [&](const XmlElement& stand, PunchType type, auto& map) {
        for (int32_t side = Front; side < Numder; ++side)
            map[side].Set(type, TaskIdOf(charType, stand.Child(SideNames[side]).Attribute("Value")));
    };
    const XmlElement document = DataFiles::LoadXml(GetXmlPath());
    for (const XmlElement& punch : document.Children) {
        const PunchType type = Punchable::GetPunchTypeByName(punch.Attribute("Name"));
        loadStandMode(punch.Child("FightStand"), type, m_punchToHitMap);
        loadStandMode(punch.Child("FightBlock"), type, m_punchToHitBlockMap);
        BXList<int32_t> deaths;
        const auto add = [&](const XmlElement& dead) { deaths.Add(TaskIdOf(charType, dead.Attribute("Value"))); };
        // A punch has either a Deads group with several deaths or a single Dead element, which is
        // required if the group is missing.
        if (const XmlElement* group = punch.FindChild("Deads"))
            std::ranges::for_each(group->Children, add);
        else
            add(punch.Child("Dead"));
        m_punchToDeadMap.Set(type, std::move(deaths));
    }
    CheckDefault();
    // This loader collects the tasks itself; after InitFromBin, Init does it.
    CollectHitTasks();
}

void PunchToHitInfo::SaveAsBin() const {
    base::BinaryWriter writer;
    const auto writeHitTask = [&](int32_t task) { writer.Write(task < 0 ? NoTask : AsByte(task)); };
    writer.Write(AsByte(m_punchToDeadMap.Count()));
    // The loaders give each punch type an entry in this map, so its keys serve as the list of
    // types for the hit maps too.
    for (const auto& [type, deaths] : m_punchToDeadMap) {
        writer.Write(static_cast<uint8_t>(type));
        for (int32_t side = Front; side < Numder; ++side) {
            writeHitTask(m_punchToHitMap[side][type]);
            writeHitTask(m_punchToHitBlockMap[side][type]);
        }
        writer.Write(AsByte(deaths.Count()));
        for (const int32_t death : deaths) writer.Write(AsByte(death));
    }
    DataFiles::Save(GetBinPath(), writer);
    Logger::Log(base::Format("PunchToHitInfo '{0}' saved to '{1}'!", m_charType, GetBinPath()));
}

// Derives the sets behind the questions whether a task is a hit, a death or a blocked hit.
void PunchToHitInfo::CollectHitTasks() {
    const auto& tasks = TasksOf(m_charType);
    const auto collect = [&](int32_t task, Tasks& into) {
        // -1 must not reach the lookup in the task list below.
        if (task < 0) return;
        into.insert(task);
        // Blocked reactions are recognised by the task's name, not by the map they come from. Such
        // a task is in both sets, so renaming it in the data changes its category.
        if (tasks[task]->m_name.find("Block") != std::string::npos) m_hitBlockTasks.insert(task);
    };
    for (const auto& [type, deaths] : m_punchToDeadMap) {
        for (int32_t side = Front; side < Numder; ++side) {
            collect(m_punchToHitMap[side][type], m_hitTasks);
            collect(m_punchToHitBlockMap[side][type], m_hitTasks);
        }
        for (const int32_t death : deaths) collect(death, m_deadTasks);
    }
}

PunchToHitInfo::Side PunchToHitInfo::GetSide(const Character& victim, const Character& enemy) {
    Vector3f offset = enemy.Position() - victim.Position();
    // Without the height, a slope between the two characters doesn't affect the side.
    offset.Y = 0;
    // From -180 to 180 degrees, and negative on the left.
    const float angle = ZR_Core::Utils::Utils::Angle360(victim.Direction(), offset.normalized());
    // The back is tested first, because its angles also pass the test for 45. For example, 150
    // gives Back, -90 Left, 45 Right and 30 Front.
    if (std::abs(angle) >= 135) return Back;
    if (std::abs(angle) >= 45) return angle > 0 ? Right : Left;
    return Front;
}

int32_t PunchToHitInfo::GetTaskToExec(int32_t side, const PunchInfo& punchInfo) const {
    // With ReplaceBlockingReaction, a blocked hit uses the reactions for open hits.
    const bool isBlocked = punchInfo.m_beBlocked && !punchInfo.HasFlag(PunchInfoFlags::ReplaceBlockingReaction);
    const auto& reactions = (isBlocked ? m_punchToHitBlockMap : m_punchToHitMap)[side];
    const int32_t* task = reactions.Find(punchInfo.m_type);
    if (!task) {
        Logger::LogWarning(base::Format("Unknown punch type '{0}'! Default getting..", punchInfo.m_type));
        // An unlisted type takes the default of the same side. A listed type whose task is -1
        // skips this step and ends at the front default below.
        task = reactions.Find(PunchType::Default);
    }
    if (task && *task >= 0) return *task;
    BX::Core::SingletonManual<IMainManager>::Instance()->SaveClientCrashLog(
        base::Format("HitTask is empty in PunchToHit.xml for {0}.{1}.{2}.{3}", m_charType, punchInfo.m_type,
                     SideNames[side], isBlocked));
    // CheckDefault has made sure that this entry holds a task.
    return m_punchToHitMap[Front][PunchType::Default];
}

int32_t PunchToHitInfo::GetDeadTaskId(PunchType punchType) {
    const BXList<int32_t>* deaths = m_punchToDeadMap.Find(punchType);
    if (!deaths || deaths->empty()) {
        Assert::Throw(base::Format("Unknown punch type '{0}'! Default getting..", punchType));
        // The default list isn't empty, which also keeps the modulo below from dividing by zero.
        deaths = &m_punchToDeadMap[PunchType::Default];
    }
    // Deaths take turns, with one counter for all punch types. After index 2, a list of three
    // continues at 0 and a list of two at 1, so the index stays in range when the length changes.
    m_curDeadTask = (m_curDeadTask + 1) % deaths->Count();
    return (*deaths)[m_curDeadTask];
}

// ---- Hits

bool IsRegular(const PunchInfo& punch) {
    return punch.m_type == PunchType::Default || punch.m_type == PunchType::LeftBody ||
           punch.m_type == PunchType::RightBody;
}
bool IsLeft(const PunchInfo& punch) { return punch.m_type == PunchType::LeftBody; }
bool IsStunning(const PunchInfo& punch) { return punch.m_type == PunchType::Stunning; }
// Fear waves are included, so HandleBlocking never marks them as blocked.
bool IsNotLockable(const PunchInfo& punch) {
    return punch.m_type == PunchType::NotLockable || punch.m_type == PunchType::FearWave;
}
bool IsShot(const PunchInfo& punch) { return punch.m_type == PunchType::Shot; }
bool IsDeflected(const PunchInfo& punch) { return punch.m_type == PunchType::Deflected; }
bool IsFearWave(const PunchInfo& punch) { return punch.m_type == PunchType::FearWave; }
bool IsAbilityCooldownDecrease(const PunchInfo& punch) {
    return ZR_Core::Enums::IsAbilityCooldownDecrease(punch.m_type);
}
// The answer depends on m_beBlocked, so it is final only after blocking has been decided.
bool IsRequireRotateToEnemy(const PunchInfo& punch) {
    return IsNotLockable(punch) || IsDeflected(punch) || IsShot(punch) || punch.m_beBlocked;
}
