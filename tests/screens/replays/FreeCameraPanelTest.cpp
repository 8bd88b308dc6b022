#include "screens/replays/FreeCameraPanel.h"

#include "engine/scene/Scene.h"
#include "ui/ScreenTest.h"

namespace {

/// The village's camera, and a panel that controls it.
struct FreeCameraPanelTest : ScreenTest, ZR_Client::UI::IVillageCamera {
    FreeCameraPanelTest() {
        BX::Core::SingletonManual<IVillageCamera>::SetInstance(this);
        engine::DesignFile file;
        const auto design = engine::ReadTemplate(R"({ "layer": "UI",
            "components": [ { "type": "Rectangle" }, { "type": "ControlInput" },
                { "type": "FreeCameraPanel", "m_camera2D": "@camera", "m_input": "@", "m_leftStick": "@left/thumb",
                  "m_rightStick": "@right/thumb", "m_cameraMoveSencitivity": [0.5, 2], "m_cameraRotateSencitivity": [10, 5],
                  "m_clickerDesc": { "m_clickDistance": 100, "m_layers": ["UI"] } } ],
            "children": [ { "name": "camera", "components": [ { "type": "Camera" } ] },
                { "name": "left", "children": [ { "name": "thumb", "components": [ { "type": "Control" }, { "type": "CameraJoysctick" } ] } ] },
                { "name": "right", "children": [ { "name": "thumb", "components": [ { "type": "Control" }, { "type": "CameraJoysctick" } ] } ] } ] })",
                                                 file);
        EXPECT_THAT(file.Errors, testing::IsEmpty());
        FreeCamera = engine::Instantiate(*design).Get<FreeCameraPanel>();
        App->Step(0.02);
    }
    ~FreeCameraPanelTest() override { BX::Core::SingletonManual<IVillageCamera>::SetInstance(nullptr); }
    void SetActivePostEffects(bool) override {}
    void SetInputEnabled(bool) override {}
    engine::Handle<engine::Camera> GetMainCamera() const override { return VillageCamera; }

    /// Returns the camera's position after one frame with these keys pressed.
    Vector3f HoldKeys(std::initializer_list<engine::Key> keys) {
        VillageCamera->GetObject().SetPosition({});
        for (const auto key : keys) engine::Input::Current().Report(engine::KeyChange{key, true});
        App->Step(0.02);
        const Vector3f position = VillageCamera->GetObject().Position();
        for (const auto key : keys) engine::Input::Current().Report(engine::KeyChange{key, false});
        App->Step(0.02); // the next call may press the same keys, and a key can change only once per frame
        return position;
    }
    void ExpectAt(Vector3f position, Vector3f expected) { EXPECT_LT(Vector3f::Distance(position, expected), 0.001f); }

    const engine::Handle<engine::Camera> VillageCamera = engine::Scene::Create("eye").Add<engine::Camera>();
    engine::Handle<FreeCameraPanel> FreeCamera;
};

TEST_F(FreeCameraPanelTest, KeysAndSticksMoveTheCamera) {
    using engine::Key;
    ExpectAt(HoldKeys({Key::W, Key::D}), {0.5f, 0, 2});
    ExpectAt(HoldKeys({Key::W, Key::S}), {});
    ExpectAt(HoldKeys({Key::A, Key::LeftShift}), {-1, 0, 0});
    HoldKeys({Key::Right, Key::LeftShift});
    EXPECT_NEAR(VillageCamera->GetObject().EulerAngles().Y, 10, 0.01f) << "Shift must not speed up the arrow keys";
    FreeCamera->GetObject().Find("right/thumb")->Get<CameraJoysctick>()->SetMove(8, 0); // 80 degrees more
    ExpectAt(HoldKeys({Key::W}), {2, 0, 0});
    HoldKeys({Key::Up});
    EXPECT_NEAR(VillageCamera->GetObject().EulerAngles().X, 5, 0.01f);
    EXPECT_NEAR(VillageCamera->GetObject().EulerAngles().Y, 90, 0.01f);

    engine::DestroyNow(FreeCamera->GetObject());
    App->Step(0.02);
    ExpectAt(HoldKeys({Key::W}), {});
}

}
