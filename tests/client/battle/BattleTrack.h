#pragma once

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"

#include <fstream>

/// The positions and actions of all characters of a battle, frame by frame, on its host or as a player sees them.
struct BattleTrack {
    struct CharacterState {
        uint32_t UID;
        Vector3f Position;
        float VisibleTime, RunningTime; ///< seconds without interruption
        uint32_t Target;                ///< the target's UID, Ground or NoUID
        bool IsStanding;                ///< according to the pose
        bool IsOwnCharacter;            ///< controlled by the player
    };
    static constexpr uint32_t Ground = NoUID - 1;
    struct Frame {
        float Time, Duration;
        std::vector<CharacterState> Characters;

        const CharacterState* Find(uint32_t uid) const {
            const auto found = std::ranges::find(Characters, uid, &CharacterState::UID);
            return found == Characters.end() ? nullptr : &*found;
        }
    };
    std::vector<Frame> Frames;

    /// Adds the current frame. A player's track leaves out characters that are dead, in a house or invisible, and those
    /// that have just been thrown: they may land in a different place than on the host, and are moved to the right one
    /// a second later.
    const Frame& Add() {
        const float now = TimeManager::BattleHostTime();
        Frame frame{now, Frames.empty() ? now : now - Frames.back().Time, {}};
        for (const auto& human : Battle().CharacterManager->Objects)
            if (GameProgram().IsHost() || IsVisible(*human))
                frame.Characters.push_back(GetState(*human, frame.Duration));
        return Frames.emplace_back(std::move(frame));
    }

    /// True if no frame in the second before `time` was longer than `longest`.
    bool IsSteady(float time, float longest) const {
        return std::ranges::none_of(Frames, [=](const Frame& frame) {
            return frame.Duration > longest && frame.Time > time - 1 && frame.Time - frame.Duration < time;
        });
    }

    /// Returns a character's states between two times.
    std::vector<CharacterState> GetPath(uint32_t uid, float from, float to) const {
        std::vector<CharacterState> path;
        for (auto frame = std::ranges::lower_bound(Frames, from, {}, &Frame::Time);
             frame != Frames.end() && frame->Time <= to; ++frame)
            if (const CharacterState* const state = frame->Find(uid)) path.push_back(*state);
        return path;
    }
    /// For a path of one second. True if the character has been running for two seconds, and nothing was in its way.
    static bool IsRunning(const std::vector<CharacterState>& path) {
        return path.back().RunningTime > 2 && Vector3f::Distance(path.front().Position, path.back().Position) > 2.5f;
    }

    static void Write(std::ostream& file, const Frame& frame) {
        file << frame.Time << " " << frame.Duration << " " << frame.Characters.size() << "\n";
        for (const auto& [uid, at, visibleTime, running, target, isStanding, isOwn] : frame.Characters)
            file << uid << " " << at.X << " " << at.Y << " " << at.Z << " " << visibleTime << " " << running << " "
                 << target << " " << isStanding << " " << isOwn << "\n";
        file.flush(); // the process may be killed
    }
    static BattleTrack Read(const std::string& path) {
        BattleTrack track;
        std::ifstream file(path);
        size_t count = 0;
        for (Frame frame; file >> frame.Time >> frame.Duration >> count;) {
            frame.Characters.resize(count);
            for (auto& [uid, at, visibleTime, running, target, isStanding, isOwn] : frame.Characters)
                file >> uid >> at.X >> at.Y >> at.Z >> visibleTime >> running >> target >> isStanding >> isOwn;
            if (file) track.Frames.push_back(frame);
        }
        return track;
    }

private:
    static bool IsVisible(const CharacterHuman& human) {
        return human.IsValid() && !human.Locomotion().ModeNormal->WasFallingRecently() &&
               HasAnyFlag(human.Detected(), Session().GetLocalPlayerSessionInfo().TeamUID);
    }
    CharacterState GetState(const CharacterHuman& human, float frameTime) const {
        const CharacterState* const lastState = Frames.empty() ? nullptr : Frames.back().Find(human.UID());
        const auto task = human.Locomotion().TaskDispatcher().GetCurrentTask();
        const bool isRunning = lastState && task && human.Locomotion().IsMoveTask(*task);
        const auto& target = human.Target();
        return {human.UID(),
                human.Position(),
                lastState ? lastState->VisibleTime + frameTime : 0,
                isRunning ? lastState->RunningTime + frameTime : 0,
                !target               ? NoUID
                : target->IsTerrain() ? Ground
                                      : target->UID(),
                human.Locomotion().State->IsStand(),
                human.IsLocalPlayer()};
    }
};

/// Measures how the view of a player differs from the host's. A frame counts once for each character in it.
class TrackDifferences {
public:
    /// Distances from the host's positions, in metres, for each frame.
    std::vector<float> PositionErrors, RunnerPositionErrors, OwnPositionErrors;
    int32_t WrongTargetFrames = 0;    ///< in which a character has another target than on the host
    int32_t GlidingFrames = 0;        ///< in which a character moves in a standing pose
    int32_t RunningInPlaceFrames = 0; ///< in which a character runs, but has been standing on the host
    /// In seconds. A longer frame means that the machine is busy, so the second after it isn't compared.
    float MaxFrameTime = 0.15f;

    /// Players see other characters where they were a moment ago, and their own hero where the host will have it a
    /// moment later. So each position is compared with the closest one that the host had around that time.
    void Add(const BattleTrack& host, const BattleTrack& client) {
        for (const BattleTrack::Frame& frame : client.Frames) {
            if (!client.IsSteady(frame.Time, MaxFrameTime) || !host.IsSteady(frame.Time, MaxFrameTime)) continue;
            for (const BattleTrack::CharacterState& state : frame.Characters) {
                Compare(host.GetPath(state.UID, frame.Time - MaxDelay, frame.Time + MaxDelay), state);
                if (IsGliding(client.GetPath(state.UID, frame.Time - 0.3f, frame.Time))) GlidingFrames++;
            }
        }
    }
    /// Returns which percentage of all compared frames this is.
    double PercentOfFrames(int32_t frames) const {
        return 100.0 * frames / double(std::max<size_t>(PositionErrors.size(), 1));
    }
    /// Returns the value that isn't exceeded by the given percentage of the values.
    static float Percentile(std::vector<float> values, double percent) {
        std::ranges::sort(values);
        return values.empty() ? 0 : values[size_t(double(values.size() - 1) * percent / 100)];
    }

private:
    static constexpr float MaxDelay = 0.5f;

    void Compare(const std::vector<BattleTrack::CharacterState>& path, const BattleTrack::CharacterState& state) {
        if (path.empty()) return; // the character has left
        const auto distance = [&](const BattleTrack::CharacterState& hostState) {
            return Vector3f::Distance(hostState.Position, state.Position);
        };
        const float error = distance(std::ranges::min(path, {}, distance));
        PositionErrors.push_back(error);
        if (state.IsOwnCharacter) OwnPositionErrors.push_back(error);
        if (state.VisibleTime > 1 && BattleTrack::IsRunning(path)) RunnerPositionErrors.push_back(error);
        if (state.RunningTime > MaxDelay && std::ranges::all_of(path, &BattleTrack::CharacterState::IsStanding))
            RunningInPlaceFrames++;
        if (std::ranges::find(path, state.Target, &BattleTrack::CharacterState::Target) == path.end())
            WrongTargetFrames++;
    }
    /// True if the character has moved noticeably in a standing pose. Small corrections are hardly visible.
    static bool IsGliding(const std::vector<BattleTrack::CharacterState>& path) {
        constexpr float Step = 0.5f; // metres
        return path.front().VisibleTime > 1 && std::ranges::all_of(path, &BattleTrack::CharacterState::IsStanding) &&
               Vector3f::Distance(path.front().Position, path.back().Position) > Step;
    }
};
