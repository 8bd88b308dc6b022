#pragma once

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"

#include <fstream>

/// The positions and actions of all characters of a battle, frame by frame, on its host or as a player sees them.
struct Track {
    struct Place {
        uint32_t UID;
        Vector3f Position;
        float SeenTime, RunningTime; ///< seconds without interruption
        uint32_t Target;             ///< the target's UID, Ground or NoUID
        bool IsStanding;             ///< according to the pose
        bool IsOwn;                  ///< controlled by the player
    };
    static constexpr uint32_t Ground = NoUID - 1;
    struct Frame {
        float Time, Length;
        std::vector<Place> Places;

        const Place* Find(uint32_t uid) const {
            const auto found = std::ranges::find(Places, uid, &Place::UID);
            return found == Places.end() ? nullptr : &*found;
        }
    };
    std::vector<Frame> Frames;

    /// Adds the current frame. A player's track leaves out characters that are dead, in a house or invisible, and those
    /// that have just been thrown: they may land elsewhere, and are corrected a second later.
    const Frame& Add() {
        const float now = TimeManager::BattleHostTime();
        Frame frame{now, Frames.empty() ? now : now - Frames.back().Time, {}};
        for (const auto& human : Battle().CharacterManager->Objects)
            if (Main().IsHost() || IsSeen(*human)) frame.Places.push_back(PlaceOf(*human, frame.Length));
        return Frames.emplace_back(std::move(frame));
    }

    /// True if no frame of the last second was longer than `longest`.
    bool IsSteady(float time, float longest) const {
        return std::ranges::none_of(Frames, [=](const Frame& frame) {
            return frame.Length > longest && frame.Time > time - 1 && frame.Time - frame.Length < time;
        });
    }

    /// Returns a character's states between two times.
    std::vector<Place> WayOf(uint32_t uid, float from, float to) const {
        std::vector<Place> way;
        for (auto frame = std::ranges::lower_bound(Frames, from, {}, &Frame::Time);
             frame != Frames.end() && frame->Time <= to; ++frame)
            if (const Place* const place = frame->Find(uid)) way.push_back(*place);
        return way;
    }
    /// True if the character has been running all the time, and for a second before, without other characters in its
    /// way.
    static bool HasRun(const std::vector<Place>& way) {
        return way.back().RunningTime > 2 && Vector3f::Distance(way.front().Position, way.back().Position) > 2.5f;
    }

    static void Write(std::ostream& file, const Frame& frame) {
        file << frame.Time << " " << frame.Length << " " << frame.Places.size() << "\n";
        for (const auto& [uid, at, seen, running, target, isStanding, isOwn] : frame.Places)
            file << uid << " " << at.X << " " << at.Y << " " << at.Z << " " << seen << " " << running << " " << target
                 << " " << isStanding << " " << isOwn << "\n";
        file.flush(); // the process may be killed
    }
    static Track Read(const std::string& path) {
        Track track;
        std::ifstream file(path);
        size_t count = 0;
        for (Frame frame; file >> frame.Time >> frame.Length >> count;) {
            frame.Places.resize(count);
            for (auto& [uid, at, seen, running, target, isStanding, isOwn] : frame.Places)
                file >> uid >> at.X >> at.Y >> at.Z >> seen >> running >> target >> isStanding >> isOwn;
            if (file) track.Frames.push_back(frame);
        }
        return track;
    }

private:
    static bool IsSeen(const CharacterHuman& human) {
        return human.IsValid() && !human.Locomotion().ModeNormal->WasFallingRecently() &&
               HasAnyFlag(human.Detected(), Session().GetLocalPlayerSessionInfo().TeamUID);
    }
    Place PlaceOf(const CharacterHuman& human, float passed) const {
        const Place* const last = Frames.empty() ? nullptr : Frames.back().Find(human.UID());
        const auto task = human.Locomotion().TaskDispatcher().GetCurrentTask();
        const bool isRunning = last && task && human.Locomotion().IsMoveTask(*task);
        const bool hasBody = Main().IsHost() || human.RenderVisible();
        const auto& target = human.Target();
        return {human.UID(),
                hasBody ? human.Position() : human.HostPositionBlended,
                last ? last->SeenTime + passed : 0,
                isRunning ? last->RunningTime + passed : 0,
                !target               ? NoUID
                : target->IsTerrain() ? Ground
                                      : target->UID(),
                human.Locomotion().State->IsStand(),
                human.IsLocalPlayer()};
    }
};

/// Measures how the view of a player differs from the host's.
class View {
public:
    std::vector<float> FromPlace, RunnersFromPlace, OwnFromPlace; ///< distances from the host's positions, in metres,
                                                                  ///< for each frame
    int32_t WrongTargets = 0, Gliding = 0;                        ///< frames
    float LongestFrame = 0.15f;                                   ///< in seconds, on a machine that isn't busy

    /// Players see other characters where they were a moment ago: the latency is 0.1 s, positions are sent every 0.1 s,
    /// and some are lost. Their own hero is where the host will have it later.
    void Add(const Track& host, const Track& seen) {
        for (const Track::Frame& frame : seen.Frames) {
            if (!seen.IsSteady(frame.Time, LongestFrame) || !host.IsSteady(frame.Time, LongestFrame)) continue;
            for (const Track::Place& place : frame.Places) {
                Compare(host.WayOf(place.UID, frame.Time - Late, frame.Time + Late), place);
                if (IsGliding(seen.WayOf(place.UID, frame.Time - 0.3f, frame.Time))) Gliding++;
            }
        }
    }
    /// Of all frames, in percent.
    double ShareOf(int32_t frames) const { return 100.0 * frames / double(std::max<size_t>(FromPlace.size(), 1)); }
    /// Returns the value that isn't exceeded by the given percentage of the values.
    static float Share(std::vector<float> values, double percent) {
        std::ranges::sort(values);
        return values.empty() ? 0 : values[size_t(double(values.size() - 1) * percent / 100)];
    }

private:
    static constexpr float Late = 0.5f;

    void Compare(const std::vector<Track::Place>& way, const Track::Place& place) {
        if (way.empty()) return; // the character has left
        const auto distance = [&](const Track::Place& there) {
            return Vector3f::Distance(there.Position, place.Position);
        };
        const float off = distance(std::ranges::min(way, {}, distance));
        FromPlace.push_back(off);
        if (place.IsOwn) OwnFromPlace.push_back(off);
        if (place.SeenTime > 1 && Track::HasRun(way)) RunnersFromPlace.push_back(off);
        if (std::ranges::find(way, place.Target, &Track::Place::Target) == way.end()) WrongTargets++;
    }
    /// True if a copy has moved noticeably in a standing pose. Small corrections are hardly visible.
    static bool IsGliding(const std::vector<Track::Place>& way) {
        constexpr float Step = 0.5f; // metres
        return way.front().SeenTime > 1 && std::ranges::all_of(way, &Track::Place::IsStanding) &&
               Vector3f::Distance(way.front().Position, way.back().Position) > Step;
    }
};
