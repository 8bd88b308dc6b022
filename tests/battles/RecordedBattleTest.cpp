#include "client/battle/WholeBattle.h"
#include "client/hud/feed/HUDMessage.h"
#include "client/hud/feed/HUDMessageContainer.h"
#include "client/hud/health/CharacterHealthBarBehaviour.h"
#include "client/hud/score/ScoreBehaviour.h"
#include "client/input/InputController.h"
#include "client/presentation/battle/BattleRenderer.h"
#include "client/presentation/characters/CharactersRenderer.h"
#include "engine/render/DrawingTest.h"
#include "game/characters/CharacterManager.h"

#include <fmt/format.h>

namespace ZR_EngineLauncher::Client {
namespace {

/// The same battle in every run: random numbers and the player's input are fixed. At some moments, the picture must
/// match the state of the battle.
struct RecordedBattleTest : WholeBattle {
    static constexpr Vector2i Window{640, 360};

    RecordedBattleTest() : WholeBattle(Window) {}

    /// The player's input from a given second of the battle on.
    struct PlayerInput {
        double Second;
        float MoveX, MoveY;
        CharacterAction Action = CharacterAction::Number; // none
    };

    /// Like RunUntil, but doesn't draw the frames.
    template <class F> bool RunHiddenUntil(double seconds, F condition) {
        const bool isTrue = RunUntil(seconds, [&] {
            if (auto* battle = BattleRenderer::TryInstance()) battle->IsCutscene = true; // turns the camera off
            return condition();
        });
        BattleRenderer::Instance().IsCutscene = false;
        return isTrue;
    }
    /// Applies the inputs up to a given second of the battle. Draws only the last frames.
    void PlayTo(double second, std::span<const PlayerInput>& inputs) {
        InputController& input = *::MainManager::Instance()->InputController();
        constexpr double DrawnSeconds = 0.2;
        for (; Now() < second && Errors.empty(); Step()) {
            BattleRenderer::Instance().IsCutscene = Now() < second - DrawnSeconds;
            if (inputs.empty() || Now() < inputs[0].Second) continue;
            input.SetMove(inputs[0].MoveX, inputs[0].MoveY);
            if (inputs[0].Action != CharacterAction::Number) {
                input.SetState(inputs[0].Action, 1);
                input.SetState(inputs[0].Action, 0);
            }
            inputs = inputs.subspan(1);
        }
    }
    double Now() const { return (Clock.Elapsed() - Begin).TotalSeconds(); }

    static engine::Picture DrawPicture() {
        engine::Drawing::Current().DrawFrame();
        return engine::Drawing::Current().ReadScreen();
    }
    /// True if the difference is larger than that of animated surfaces, such as water.
    static bool AreDifferent(engine::Picture::Pixel a, engine::Picture::Pixel b) {
        return std::abs(a.Red - b.Red) + std::abs(a.Green - b.Green) + std::abs(a.Blue - b.Blue) > 40;
    }
    /// Counts the pixels that change when the object is hidden.
    size_t CountPixelsOf(engine::SceneObject& object) const {
        const Vector3f scale = object.LocalScale();
        object.SetLocalScale(scale * 0.001f);
        const engine::Picture without = DrawPicture();
        object.SetLocalScale(scale);
        size_t count = 0;
        for (size_t i = 0; i < without.Pixels.size(); i++)
            count += AreDifferent(without.Pixels[i], LastPicture.Pixels[i]);
        return count;
    }

    /// Every living character in front of the camera, with nothing in between, must be in the picture.
    size_t CheckFighters() const {
        BattleRenderer& battle = BattleRenderer::Instance();
        const engine::Camera& camera = *battle.CameraManager().MainCamera;
        size_t count = 0;
        for (const auto& renderer : battle.CharactersRenderer->CharacterRenderers) {
            const Vector3f chest = renderer->GetPositionByTag(CharacterTags::Target);
            const Vector3f position = camera.WorldToViewport(chest);
            const bool isInFront = position.Z > 1 && position.Z < 20 && std::abs(position.X - 0.5f) < 0.3f &&
                                   std::abs(position.Y - 0.4f) < 0.3f; // not covered by panels
            if (renderer->Character().Dead() || !isInFront) continue;
            const auto lineOfSight = engine::Physics::Cast::Between(chest, camera.GetObject().Position(),
                                                                    engine::LayerMask::Of({"Location", "Terrain"}));
            if (engine::Physics::CastRay(lineOfSight)) continue;
            EXPECT_GT(CountPixelsOf(renderer->GetObject()), size_t(3000 / (position.Z * position.Z)))
                << base::EnumText(renderer->Character().ViewType) << " at " << position.ToString();
            count++;
        }
        return count;
    }

    /// Each visible health bar must match the health of its character.
    size_t CheckHealthBars() const {
        size_t count = 0;
        for (const auto& bar : engine::Scene::FindAll<CharacterHealthBarBehaviour>()) {
            const CharacterHuman& owner = bar->GetObject().GetInParents<CharacterRenderer>()->Character();
            const CharacterHealthController& health = *owner.HealthController;
            const auto healthBar = bar->GetObject().Find("turned/health")->Get<engine::SpriteRenderer>();
            const float cutOff = *healthBar->Block().Find<float>("_Cutoff");
            EXPECT_NEAR(1 - cutOff, health.CurrentHealth() / health.Calculator->TotalHealth(), 0.05f);
            count += CountPixelsOf(bar->GetObject()) > 50;
        }
        return count;
    }

    /// The displayed score must count up, point by point, to the score of the team.
    void CheckScore() {
        const auto score = engine::Scene::FindAll<ScoreBehaviour>()[0];
        const engine::Handle<ZRText> text = score->ValorAllyTeam();
        const int32_t shownValor = std::stoi(text->Text());
        EXPECT_GE(shownValor, m_lastValor);
        EXPECT_LE(shownValor, score->AllyValor());
        m_lastValor = shownValor;
        EXPECT_GT(CountPixelsOf(text->GetObject()), 50u);
    }

    /// When a player is killed, the feed must show their name, after the messages that are already shown. In a melee,
    /// there is more news than anybody could read: returns false if the message was left out.
    bool CheckNextDeath() {
        std::string victim;
        {
            Subscriptions death;
            death.Add(GameProgram().BattleController()->CharacterManager->EventCharacterDead,
                      [&](Character& dead, const PunchInfo& punch) {
                          if (dead.IsPlayer() && punch.m_enemy && punch.m_enemy->AccountID() != dead.AccountID())
                              victim = GameProgram().Session()->GetSessionInfoPlayerByAccount(dead.AccountID())->Name();
                      });
            EXPECT_TRUE(RunHiddenUntil(60, [&] { return !victim.empty(); }));
        }
        const auto isAboutVictim = [&](const engine::Handle<ZRText>& text) {
            return text->Text().find(victim) != std::string::npos && text->GetObject().GetInParents<HUDMessage>();
        };
        engine::Handle<ZRText> message;
        RunUntil(12, [&] {
            const auto texts = engine::Scene::FindAll<ZRText>();
            const auto found = std::ranges::find_if(texts, isAboutVictim);
            message = found == texts.end() ? nullptr : *found;
            return message;
        });
        if (!message) return false;
        RunUntil(1, [] { return false; }); // it fades in, perhaps after other messages
        LastPicture = DrawPicture();
        EXPECT_GT(CountPixelsOf(message->GetObject()), 100u) << message->Text();
        return true;
    }

    base::TimeSpan Begin;
    engine::Picture LastPicture;

private:
    int32_t m_lastValor = 0;
};

TEST_F(RecordedBattleTest, ThePictureMatchesTheStateOfTheBattle) {
    using enum CharacterAction;
    static constexpr PlayerInput RecordedInputs[] = {{1, 0, 1},           {6, 0.5f, 1},        {9, 0, 1, Attack1},
                                                     {10, 0, 0, Attack1}, {11, 0, 0, Attack1}, {12, 0, 0, Block},
                                                     {14, -1, 0},         {16, 0, 0, Attack1}, {17, 0, 0, Attack2},
                                                     {19, 0, 1},          {24, 0, 0, Attack1}, {25, 0, 0, Attack1}};

    WaitUntilLoaded();
    InputController& input = *::MainManager::Instance()->InputController();
    ASSERT_TRUE(RunHiddenUntil(120, [&] { return IsBattleInState(BattleSessionState::Battle) && input.Player(); }))
        << testing::PrintToString(Errors);
    SetBotPlaying(false);
    Begin = Clock.Elapsed();

    size_t fighters = 0, bars = 0;
    std::span<const PlayerInput> inputs = RecordedInputs;
    for (const double second : {3, 10, 18, 26, 40}) {
        PlayTo(second, inputs);
        SCOPED_TRACE(second);
        LastPicture = DrawPicture();
        engine::DrawingTest::SavePicture(LastPicture, fmt::format("build/pictures/recorded_{}.png", second));
        fighters += CheckFighters();
        bars += CheckHealthBars();
        CheckScore();
    }
    SetBotPlaying(true); // otherwise the hero would soon be dead, and the menu would cover the feed
    EXPECT_TRUE(CheckNextDeath() || CheckNextDeath() || CheckNextDeath());
    EXPECT_GT(fighters, 5u);
    EXPECT_GT(bars, 5u);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
}
