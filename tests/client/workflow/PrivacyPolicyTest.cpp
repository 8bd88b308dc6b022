/*
 * Checks that the game contacts no server before a new player has answered the privacy policy, and
 * what each answer leads to. The constructor points the game at a local server, starts it and
 * waits for the board with the question. Each test then presses one button by touch and watches
 * the server and the authentication settings.
 */
#include "SilentServer.h"
#include "app/Program.h"
#include "app/profile/Profile.h"
#include "client/presentation/quality/QualityManager.h"
#include "client/workflow/LauncherClient.h"
#include "engine/Offscreen.h"
#include "engine/input/Input.h"
#include "ui/boards/UIMessageBoardReduced.h"
#include "ui/devices/CursorController.h"

#include <gtest/gtest.h>

namespace ZR_EngineLauncher::Client {
namespace {

/// A new player who is asked to accept the privacy policy, and a server that notices any connection.
struct PrivacyPolicyTest : testing::Test {
    PrivacyPolicyTest() {
        // Ends the first application before another one, with a display of 640 x 360, takes its
        // place.
        Program.Application.reset();
        engine::Offscreen::Start(Program.Application, {640, 360});
        const auto settings = base::Make<ServerSettings>();
        settings->ApiGatewayUrl = Server.Url();
        // Must be set before the start, or an early connection would go elsewhere and stay
        // unnoticed.
        Profile::Instance().AuthenticationSettings.ServerSettings = settings;
        Program.Start();
        Program.StepUntil([] {
            const auto* const boards = UIMessageBoardReduced::TryInstance();
            return boards && boards->CurrentMessage();
        });
        // Gives the game 100 more steps in which a premature connection would show.
        for (int i = 0; i < 100; ++i) Program.Step();
        EXPECT_FALSE(Server.HasConnection());
    }
    /// Restarts the game to end its services. Otherwise, they would call the server of the next test.
    ~PrivacyPolicyTest() override {
        // The test of the refusal has already ended the application, so there is nothing to
        // restart.
        if (!Program.Application) return;
        ZRApplication::BeginRestart();
        Program.StepUntil([] { return !QualityManager::Inited(); });
    }
    void Press(int32_t button) {
        Press(UIMessageBoardReduced::Instance().CurrentMessage()->Buttons()[button]->GetObject());
    }
    void Press(const engine::SceneObject& widget) {
        const Vector3f position = UIMessageBoardReduced::Instance().Camera->WorldToScreen(widget.Position());
        // The finger goes down and up in different frames. The release takes effect in the
        // caller's next step.
        engine::Input::Current().Report(engine::FingerDown{1, {position.X, position.Y}});
        Program.Step();
        engine::Input::Current().Report(engine::FingerUp{1});
    }
    // Declared before Program, so it is destroyed after the game that may still call it.
    const SilentServer Server;
    ::Program<LauncherClient> Program;
};

TEST_F(PrivacyPolicyTest, NothingIsSentIfThePlayerRefusesThePolicy) {
    Press(2);
    WaitUntil([] { return engine::Application::IsQuitting(); }, [&] { Program.Step(); });
    // Ending the game comes before the check, so that a connection during the shutdown would count
    // too.
    Program.Application.reset();
    EXPECT_FALSE(Server.HasConnection());
}

TEST_F(PrivacyPolicyTest, TheGameConnectsIfThePlayerAcceptsThePolicy) {
    Press(0);
    Program.StepUntil([this] { return Server.HasConnection(); });
    EXPECT_FALSE(Profile::Instance().AuthenticationSettings.IsAutoRegistrationSkipped);

    ZRApplication::BeginRestart(); // for example, to change the language
    // Without this wait, the next one could end at once, with the run before the restart.
    Program.StepUntil([] { return !ZRApplication::Launched(); });
    Program.WaitUntilLaunched();
    // The touch came before the restart, so the type of input must survive it.
    EXPECT_EQ(CursorController::Instance().LastInputType(), CursorController::InputType::Touch);
}

TEST_F(PrivacyPolicyTest, PlayersWithAVillageGetNoNewOne) {
    Press(*UIMessageBoardReduced::Instance().CurrentMessage()->GetObject().FindInChildren("has_village"));
    Program.StepUntil([this] { return Server.HasConnection(); });
    EXPECT_TRUE(Profile::Instance().AuthenticationSettings.IsAutoRegistrationSkipped);
}

}
}
