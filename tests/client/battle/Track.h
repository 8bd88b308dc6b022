#pragma once

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/characters/CharacterManager.h"

#include <fstream>

/// Where everybody is in a battle, frame by frame: on its host, or as a player sees it.
struct Track {
    struct Place {
        uint32_t UID;
        Vector3f Position;
        float SeenTime, RunningTime; ///< seconds without a break
    };
    struct Frame {
        float Time, Length;
        std::vector<Place> Places;

        const Place* Find(uint32_t uid) const {
            const auto found = std::ranges::find(Places, uid, &Place::UID);
            return found == Places.end() ? nullptr : &*found;
        }
    };
    std::vector<Frame> Frames;

    /// The present frame. A player's is without the dead, those in houses, whom he doesn't see, and who has just flown:
    /// he may land elsewhere, and is put right a second later.
    const Frame& Add() {
        const float now = TimeManager::BattleHostTime();
        Frame frame{now, Frames.empty() ? now : now - Frames.back().Time, {}};
        for (const auto& human : Battle().CharacterManager->Objects)
            if (Main().IsHost() || IsSeen(*human)) frame.Places.push_back(PlaceOf(*human, frame.Length));
        return Frames.emplace_back(std::move(frame));
    }

    /// Nothing has held the program up in the last second.
    bool IsSteady(float time) const {
        return std::ranges::none_of(Frames, [=](const Frame& frame) {
            return frame.Length > 0.15f && frame.Time > time - 1 && frame.Time - frame.Length < time;
        });
    }

    /// Where he was from one time to another.
    std::vector<Place> WayOf(uint32_t uid, float from, float to) const {
        std::vector<Place> way;
        for (auto frame = std::ranges::lower_bound(Frames, from, {}, &Frame::Time);
             frame != Frames.end() && frame->Time <= to; ++frame)
            if (const Place* const place = frame->Find(uid)) way.push_back(*place);
        return way;
    }
    /// All the time, for a second before it as well, and not against others, who hold him up.
    static bool HasRun(const std::vector<Place>& way) {
        return way.back().RunningTime > 2 && Vector3f::Distance(way.front().Position, way.back().Position) > 2.5f;
    }

    static void Write(std::ostream& file, const Frame& frame) {
        file << frame.Time << " " << frame.Length << " " << frame.Places.size() << "\n";
        for (const auto& [uid, at, seen, running] : frame.Places)
            file << uid << " " << at.X << " " << at.Y << " " << at.Z << " " << seen << " " << running << "\n";
        file.flush(); // he may be killed
    }
    static Track Read(const std::string& path) {
        Track track;
        std::ifstream file(path);
        size_t count = 0;
        for (Frame frame; file >> frame.Time >> frame.Length >> count;) {
            frame.Places.resize(count);
            for (auto& [uid, at, seen, running] : frame.Places) file >> uid >> at.X >> at.Y >> at.Z >> seen >> running;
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
        return {human.UID(), hasBody ? human.Position() : human.HostPositionBlended, last ? last->SeenTime + passed : 0,
                isRunning ? last->RunningTime + passed : 0};
    }
};
