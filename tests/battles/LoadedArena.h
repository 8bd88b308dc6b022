#pragma once

#include "WaitUntil.h"
#include "app/loading/SceneTypeUtils.h"
#include "arena/scenario/ScenarioManager.h"
#include "engine/Headless.h"
#include "engine/device/Folders.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Scenes.h"
#include "game/battle/arena/Arena.h"
#include "game/data/kinds/Arenas.h"
#include "logging/Debug.h"

#include <gmock/gmock.h>

/// The scene of an arena without a battle, and the list of points that it was made from, which all have in common.
struct LoadedArena : engine::Headless {
    static constexpr ArenaType Arenas[] = {ArenaType::Breendalen, ArenaType::Lindisfarne, ArenaType::Trollheim,
                                           ArenaType::Paris, ArenaType::Nemeton};

    LoadedArena() {
        m_subscriptions.Add(Debug::EventLog, [this](const std::string& text, const base::Object*, engine::LogType) {
            Errors.push_back(text);
        });
        Load(ArenaType::Breendalen);
    }
    ~LoadedArena() override { EXPECT_THAT(Errors, testing::IsEmpty()); }
    void Load(ArenaType arena) {
        const std::string scene = SceneTypeUtils::ToSceneName(arena);
        const auto archive = engine::Archive::Open(engine::Folders::StreamingAssets() / "scenes" / scene);
        const auto load = engine::Scenes::LoadAsync(scene);
        WaitUntil([&] { return load->IsDone(); }, [&] { App->Step(0.02); });
        Settings = Vevozu::Engine::ScenarioSettings::Active;
    }

    const Arena List = Arena::Load(engine::Folders::Content / "arenas/breendalen.json");
    engine::Handle<Vevozu::Engine::ScenarioSettings> Settings;

private:
    Subscriptions m_subscriptions;
};
