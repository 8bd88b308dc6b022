#pragma once

#include "core/collections/BXDictionary.h"
#include "core/collections/BXList.h"
#include "core/utils/Singleton.h"

#include <string>

/// The named markers of all animations. The "frame" of a marker is its time, from 0 to 1.
class AnimInfoStorage : public BX::Core::Singleton<AnimInfoStorage> {
public:
    struct MarkerInfo {
        float m_frame = 0;
        std::string m_name;
    };
    using Markers = BXList<MarkerInfo>;

    /// Returns null if the animation has no markers. Ignores the folder in `animName`.
    const Markers* GetMarkers(std::string_view animName) const;
    static std::string GetBinPath(bool absolute);
    static std::string GetXmlPath(bool absolute);
    void InitFromBin();
    void InitFromXml();
    void SaveAsBin() const;

private:
    void Init() override { InitFromBin(); }

    BXDictionary<std::string, Markers> m_markers;
};

/// Interprets the markers of one animation.
class AnimMarkers {
public:
    /// A part of the animation in which a transit to another one can start.
    struct TransitZone {
        float m_endTime = 0;
        float m_startTime = 0;
    };
    struct SyncPoint {
        float m_frame = 0;
        int32_t m_id = 0; // its number in its phase, from 0
    };
    /// Points that animations have in common, such as steps. An animation that replaces another one continues at the
    /// same point. A phase has each point once: an animation with two steps of each foot has two phases.
    struct SyncStream {
        std::string m_name;
        int32_t m_numPhases = 0;
        BXList<SyncPoint> m_points;
    };

    void Init(std::string_view animPath);

    int32_t GetMarkerID(std::string_view name) const;
    /// Returns -1 and logs an assertion for an unknown name.
    float GetMarkerFrame(std::string_view name) const;
    float GetMarkerFrame(int32_t mrkId) const;
    float GetMarkerFrame(std::string_view name, float defaultFrame) const;
    float GetMarkerFrame(int32_t mrkId, float defaultFrame) const;
    bool GetMarkerFrameTry(std::string_view name, float& frame) const;
    /// Returns -1 for an unknown name.
    float GetMarkerFrameTry(std::string_view name) const { return GetMarkerFrame(name, -1.0f); }

    int32_t GetSyncStreamIDByName(std::string_view name) const;
    // A global ID is the index of a point in its stream.
    const SyncPoint& GetSyncPoint(int32_t streamId, int32_t globalPointId) const;
    int32_t GetNumSyncPointsInPhase(int32_t streamId) const;
    int32_t GetNextSyncPointGlobalID(int32_t streamId, float frame) const;
    int32_t GetPrevSyncPointGlobalID(int32_t streamId, float frame) const;

    const std::string& GetAnimPath() const { return m_animPath; }
    const AnimInfoStorage::Markers* GetMarkers() const { return m_markers; }
    const BXList<TransitZone>& GetTransits() const { return m_transits; }
    const BXList<float>& GetStartPoints() const { return m_startPoints; }
    const BXList<float>& GetFromTransitPoints() const { return m_fromTrPoints; }
    const BXList<SyncStream>& GetSyncStreams() const { return m_syncStreams; }
    const BXList<float>& GetSteps() const { return m_steps; }
    const BXList<float>& GetBreath() const { return m_breath; }

private:
    bool IsMarker(int32_t id) const { return m_markers && id >= 0 && id < m_markers->Count(); }
    void AddMarker(const std::string& name, float frame);
    void AddSyncPoint(std::string_view name, float frame);
    /// The index of the first point after `frame`, or the number of points if there is none.
    static int32_t FirstAfter(const BXList<SyncPoint>& points, float frame);

    const AnimInfoStorage::Markers* m_markers = nullptr;
    BXList<float> m_fromTrPoints; // where the animation can begin after a transit
    BXList<float> m_startPoints;  // where it can begin otherwise
    BXList<SyncStream> m_syncStreams;
    BXList<TransitZone> m_transits;
    BXList<float> m_steps;
    BXList<float> m_breath;
    std::string m_animPath;
};
