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

/// The scene of an arena without a battle, and the design that it was generated from. Tests run in each arena, and
/// fail if the log contains warnings or errors.
struct LoadedArena : engine::Headless, testing::WithParamInterface<ArenaType> {
    LoadedArena() {
        // Only warnings and errors raise this event.
        m_subscriptions.Add(Debug::EventLog, [this](const std::string& text, const base::Object*, engine::LogType) {
            Errors.push_back(text);
        });
        Load(GetParam());
    }
    ~LoadedArena() override { EXPECT_THAT(Errors, testing::IsEmpty()); }

    Arena Design;
    engine::Handle<Vevozu::Engine::ScenarioSettings> Settings;

private:
    void Load(ArenaType arena) {
        const std::string scene = SceneTypeUtils::ToSceneName(arena);
        // The scene can only be loaded while its archive is open.
        const auto archive = engine::Archive::Open(engine::Folders::StreamingAssets() / "scenes" / scene);
        const auto load = engine::Scenes::LoadAsync(scene);
        WaitUntil([&] { return load->IsDone(); }, [&] { App->Step(0.02); });
        Settings = Vevozu::Engine::ScenarioSettings::Active;
        const std::string name = SceneTypeUtils::SourceSceneName(SceneTypeUtils::ToSceneType(arena));
        Design = Arena::Load(engine::Folders::Content / "arenas" / (name + ".json"));
    }

    Subscriptions m_subscriptions;
};

#define IN_EACH_ARENA(Suite)                                                                                           \
    INSTANTIATE_TEST_SUITE_P(All, Suite,                                                                               \
                             testing::Values(ArenaType::Breendalen, ArenaType::Lindisfarne, ArenaType::Trollheim,      \
                                             ArenaType::Paris, ArenaType::Nemeton),                                    \
                             [](const auto& info) { return base::EnumText(info.param); });
