/*
 * Sets up a running battle together with its streaming, sounds, effects and renderers, and takes
 * them down in reverse. Tests advance it with RunFrames, which interleaves logic, rendering and
 * engine in a fixed order, and usually begin with FindVisibleCharacter. The camera is detached and
 * placed by hand, so that what it sees doesn't depend on its animation.
 */
#pragma once

#include "WaitUntil.h"
#include "app/sound/SoundManager.h"
#include "app/streaming/ZRStreamingManager.h"
#include "client/battle/TrainingBattle.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "game/characters/animation/CharacterLocomotionManager.h"

#include <gmock/gmock.h>

/// A battle of bots with its rendering, as the program shows it.
struct FightersTest : testing::Test, TrainingBattle {
    FightersTest() : TrainingBattle(1.0f / 30) {
        BX::Core::SingletonManual<ZR_Core::IStreaminManager>::SetInstance(&ZRStreamingManager::Instance());
        Await(SoundManager::CreateInstanceAsync());
        Await(EffectManager::CreateInstanceAsync());
        BeginBattle({});
        // The animations of these types are loaded now, so that the first frames already have
        // them.
        for (const auto type : {CharacterViewType::Swordsman, CharacterViewType::Spearman, CharacterViewType::Strider,
                                CharacterViewType::Axefighter, CharacterViewType::Berserk})
            CharacterLocomotionManager::Instance().GetLocomotionDesc(type).GetAssetArchive()->LoadImmediate();
        EXPECT_TRUE(RunUntil(5, [&] { return Battle->SessionState() == BattleSessionState::Battle; }));
        BattleRenderer::Instance().GameBegin(*Battle->BattleController);
        ShownCharacters = BattleRenderer::Instance().CharactersRenderer;
        engine::SceneObject& camera = BattleRenderer::Instance().CameraManager().MainCamera->GetObject();
        camera.SetParent(nullptr); // otherwise, its parent's animation would move it
        camera.SetPosition({0, 12, -25});
        camera.LookAt({});
    }
    ~FightersTest() override {
        // The renderers refer to the battle's objects, so they are freed before the battle ends.
        if (BattleRenderer::TryInstance()) BattleRenderer::FreeInstance();
        EndBattle();
        Await(EffectManager::DisposeInstanceAsync());
        Await(SoundManager::DisposeInstanceAsync());
        BX::Core::SingletonManual<ZR_Core::IStreaminManager>::SetInstance(nullptr);
        // Makes any unexpected error fail the test. A test that provokes errors has to clear the
        // list itself.
        EXPECT_THAT(Errors, testing::IsEmpty());
    }
    // Steps the program while waiting, because the task may need it to make progress.
    void Await(const Duskel::Async::Task<>& task) {
        WaitUntil([&] { return task.IsCompleted(); }, [&] { Program.Step(); });
        task.GetResult();
    }
    void RunFrames(int32_t count) {
        for (; count > 0; count--) {
            // The logic moves first, so the renderers see this frame's state. LateTick comes after
            // the engine's step, when the animations have been advanced.
            Tick();
            BattleRenderer::Instance().Tick();
            // Otherwise, characters would slide while their animation clips are loading.
            ZRStreamingManager::Instance().LoadAllAnimClips();
            Program.Application->Step(Step);
            BattleRenderer::Instance().LateTick();
        }
    }
    /// Runs frames until the current camera sees a character, and returns it.
    CharacterRenderer& FindVisibleCharacter() {
        // Gives up after 600 frames, or 20 s. The result is a plain reference, so tests that
        // outlast the character hold a handle instead.
        for (int32_t i = 0; i < 600; i++) {
            RunFrames(1);
            for (const auto& renderer : ShownCharacters->CharacterRenderers)
                if (renderer->IsRenderVisible() && renderer->Character().Alive) return *renderer;
        }
        throw base::Exception("No character is visible.");
    }
    static void Kill(CharacterHuman& victim) {
        victim.ForceDetected = true; // keeps the body visible
        ::Kill(victim);
    }

    base::Ref<CharactersRenderer> ShownCharacters;
};
