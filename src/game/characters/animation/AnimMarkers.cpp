/*
 * Loads the markers of animations from a binary or an XML file and sorts those of one animation
 * into groups by the start of their names. AnimInfoStorage maps file names without folders to
 * marker lists, and SaveAsBin writes what InitFromBin reads, so both must keep the same field
 * order. AnimMarkers::Init keeps a pointer into that map instead of a copy. After the storage is
 * loaded again, Init must therefore be repeated before the markers are used.
 */
#include "game/characters/animation/AnimMarkers.h"

#include "base/Text.h"
#include "core/diagnostics/Assert.h"
#include "game/characters/animation/DataFiles.h"
#include "game/data/util/Pathes.h"

using base::XmlElement;
using BX::Core::Assert;

namespace {
// Without a slash, rfind returns npos, and npos + 1 wraps to 0, so the whole name is kept.
// "hero/run" and "run" both give "run", which means that equal file names in different folders
// share one key.
std::string_view FileName(std::string_view path) { return path.substr(path.rfind('/') + 1); }

std::string JoinPath(const std::string& folder, const std::string& path) {
    return (std::filesystem::path(folder) / path).string();
}
}

const AnimInfoStorage::Markers* AnimInfoStorage::GetMarkers(std::string_view animName) const {
    return m_markers.Find(FileName(animName));
}

std::string AnimInfoStorage::GetBinPath(bool absolute) {
    const std::string path = "characters/animations_info.bytes";
    return absolute ? JoinPath(ZR_Core::PlatformUtils::Pathes::ResourcesPath, path) : path;
}
std::string AnimInfoStorage::GetXmlPath(bool absolute) {
    const std::string path = "characters/animations_info.xml";
    return absolute ? JoinPath(ZR_Core::PlatformUtils::Pathes::ConfigPath, path) : path;
}

void AnimInfoStorage::InitFromBin() {
    // Loaded before the map is cleared, so the old markers remain if loading throws.
    const base::Bytes bytes = DataFiles::Load(GetBinPath(/*absolute*/ false));
    base::BinaryReader reader(bytes);
    m_markers.Clear();
    reader.Read(
        m_markers, [&] { return reader.Read<std::string>(); },
        [&] {
            Markers markers;
            reader.Read(markers, [&] {
                // The name comes first in the file but second in MarkerInfo. It is read into a
                // variable because braces are evaluated from left to right and would read the
                // frame first.
                std::string name = reader.Read<std::string>();
                return MarkerInfo{reader.Read<float>(), std::move(name)};
            });
            return markers;
        });
}

void AnimInfoStorage::InitFromXml() {
    const XmlElement document = DataFiles::LoadXml(GetXmlPath(/*absolute*/ true));
    m_markers.Clear();
    for (const XmlElement& animation : document.Children) {
        Markers markers;
        for (const XmlElement& marker : animation.Child("Markers").Children)
            markers.Add({marker.Attribute<float>("Frame"), marker.Attribute("Name")});
        // Animations without markers are left out, so GetMarkers returns null for them.
        if (!markers.empty()) m_markers.Add(std::string(FileName(animation.Attribute("Name"))), std::move(markers));
    }
}

void AnimInfoStorage::SaveAsBin() const {
    base::BinaryWriter writer;
    writer.Write(
        m_markers, [&](const std::string& name) { writer.Write(name); },
        [&](const Markers& markers) {
            writer.Write(markers, [&](const MarkerInfo& marker) {
                writer.Write(marker.m_name);
                writer.Write(marker.m_frame);
            });
        });
    DataFiles::Save(GetBinPath(/*absolute*/ false), writer);
}

// Drops the results of an earlier call, so an object can be reused. `animPath` must not be a view
// of this object's own path, which is reset before it is read.
void AnimMarkers::Init(std::string_view animPath) {
    *this = {};
    m_animPath = animPath;
    m_markers = AnimInfoStorage::Instance().GetMarkers(animPath);
    if (!m_markers) return;
    // The stored order matters: a transit's start must come before its end, and sync point 0
    // before the others of its stream.
    for (const auto& [frame, name] : *m_markers) AddMarker(name, frame);
}

// Markers with other names are put in no group, but can still be found by GetMarkerID.
void AnimMarkers::AddMarker(const std::string& name, float frame) {
    const auto startsWith = [&](std::string_view start) { return name.starts_with(start); };
    // Throws if the name doesn't end with a number.
    const auto parseNumber = [&] { return base::Parse<int32_t>(name.substr(name.rfind('_') + 1)); };
    // The end time is -1 until the end marker arrives, whose number is the index of the zone. A
    // start at 0.2 followed by "mrk_transit_end_0" at 0.5 gives zone 0 from 0.2 to 0.5. The number
    // of the start is parsed only to check the name.
    if (startsWith("mrk_transit_start"))
        parseNumber(), m_transits.Add({.m_endTime = -1, .m_startTime = frame});
    else if (startsWith("mrk_transit_end"))
        m_transits[DataFiles::Checked(parseNumber(), m_transits.size())].m_endTime = frame;
    else if (startsWith("mrk_start"))
        parseNumber(), m_startPoints.Add(frame);
    else if (startsWith("mrk_from_transit"))
        parseNumber(), m_fromTrPoints.Add(frame);
    else if (startsWith("mrk_sync"))
        AddSyncPoint(name, frame);
    else if (startsWith("mrk_footstep"))
        m_steps.Add(frame);
    else if (startsWith("mrk_breath"))
        m_breath.Add(frame);
}

// "mrk_sync_legs_1" adds point 1 to the stream "legs". The stream's name can't contain an
// underscore: in "mrk_sync_left_leg_1" the fourth part is "leg", which is not a number.
void AnimMarkers::AddSyncPoint(std::string_view name, float frame) {
    const std::vector<std::string_view> parts = base::Split(name, "_"); // mrk, sync, stream and number
    if (parts.size() < 4) throw base::IndexOutOfRangeException("A sync marker needs a number: " + std::string(name));
    const int32_t id = base::Parse<int32_t>(parts[3]);
    int32_t index = GetSyncStreamIDByName(parts[2]);
    if (index < 0) {
        index = m_syncStreams.Count();
        m_syncStreams.Add({.m_name = std::string(parts[2])});
    }
    // Taken only after a new stream has been added, since adding can move the elements of the
    // list.
    SyncStream& stream = m_syncStreams[index];
    if (id != 0 && stream.m_points.empty())
        Assert::Throw(base::Format("Sync points numbering must begin from 0! '{0}'", m_animPath));
    // Each point 0 begins a phase: the numbers 0, 1, 0, 1 make two phases.
    if (id == 0) stream.m_numPhases++;
    stream.m_points.Add({frame, id});
}

int32_t AnimMarkers::GetMarkerID(std::string_view name) const {
    if (!m_markers) return -1;
    const auto marker = std::ranges::find(*m_markers, name, &AnimInfoStorage::MarkerInfo::m_name);
    return marker == m_markers->end() ? -1 : static_cast<int32_t>(marker - m_markers->begin());
}

float AnimMarkers::GetMarkerFrame(std::string_view name) const {
    const int32_t id = GetMarkerID(name);
    if (id < 0) Assert::Throw(base::Format("Marker '{0}' in animation '{1}' is not found", name, m_animPath));
    // If the assertion above returns, the ID of -1 leads to the default of -1.
    return GetMarkerFrame(id, -1.0f);
}
float AnimMarkers::GetMarkerFrame(int32_t mrkId) const {
    if (!IsMarker(mrkId)) Assert::Throw(base::Format("Wrong marker id '{0}' in animation '{1}'", mrkId, m_animPath));
    return GetMarkerFrame(mrkId, -1.0f);
}
float AnimMarkers::GetMarkerFrame(std::string_view name, float defaultFrame) const {
    return GetMarkerFrame(GetMarkerID(name), defaultFrame);
}
float AnimMarkers::GetMarkerFrame(int32_t mrkId, float defaultFrame) const {
    // IsMarker is also false if the animation has no markers at all, so the default covers that
    // case too.
    return IsMarker(mrkId) ? (*m_markers)[mrkId].m_frame : defaultFrame;
}
bool AnimMarkers::GetMarkerFrameTry(std::string_view name, float& frame) const {
    const int32_t id = GetMarkerID(name);
    // Overwrites the caller's value with -1 if the marker is missing.
    frame = GetMarkerFrame(id, -1.0f);
    return id >= 0;
}

int32_t AnimMarkers::GetSyncStreamIDByName(std::string_view name) const {
    const auto stream = std::ranges::find(m_syncStreams, name, &SyncStream::m_name);
    return stream == m_syncStreams.end() ? -1 : static_cast<int32_t>(stream - m_syncStreams.begin());
}
const AnimMarkers::SyncPoint& AnimMarkers::GetSyncPoint(int32_t streamId, int32_t globalPointId) const {
    // Both IDs are used directly as indices, so pass only those returned by the methods of this
    // class for the same animation.
    return m_syncStreams[streamId].m_points[globalPointId];
}
int32_t AnimMarkers::GetNumSyncPointsInPhase(int32_t streamId) const {
    const SyncStream& stream = m_syncStreams[streamId];
    // Assumes that all phases have equally many points: 4 points in 2 phases give 2. The check
    // avoids a division by zero in a stream without a point 0.
    return stream.m_numPhases ? stream.m_points.Count() / stream.m_numPhases : 0;
}
// Wraps around, as in a looped animation. With points at 0.1 and 0.6, frame 0.3 gives 1 and frame
// 0.7 gives 0.
int32_t AnimMarkers::GetNextSyncPointGlobalID(int32_t streamId, float frame) const {
    const BXList<SyncPoint>& points = m_syncStreams[streamId].m_points;
    const int32_t next = FirstAfter(points, frame);
    return next == points.Count() ? 0 : next;
}
int32_t AnimMarkers::GetPrevSyncPointGlobalID(int32_t streamId, float frame) const {
    const BXList<SyncPoint>& points = m_syncStreams[streamId].m_points;
    const int32_t next = FirstAfter(points, frame);
    return (next == 0 ? points.Count() : next) - 1; // the first point is preceded by the last one of the previous cycle
}
// Searches in list order, so the result is the nearest point only if the points are sorted by
// frame. They keep the order of the markers in the storage.
int32_t AnimMarkers::FirstAfter(const BXList<SyncPoint>& points, float frame) {
    const auto next = std::ranges::find_if(points, [frame](const SyncPoint& point) { return point.m_frame > frame; });
    return static_cast<int32_t>(next - points.begin());
}
