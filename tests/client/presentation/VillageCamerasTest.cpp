/*
 * Drives the village cameras by input and by code, and the battle cameras by frames, and checks
 * where the camera ends up. The village fixture writes small templates, creates the cursor
 * controller and the camera manager, and reports events to the engine's input; the behaviours of
 * the main camera turn these into moves, zooms and turns. Messages, DisableCameraInput and a
 * change of the main camera interrupt this flow, which the tests follow through events and the
 * camera's position. Frames have a fixed length, so distances and angles can be calculated from
 * the settings and the number of frames.
 */
#include "app/AsyncHeadless.h"
#include "app/TestContent.h"
#include "app/utils/Utils.h"
#include "client/presentation/camera/FlyingCameras.h"
#include "client/presentation/camera/village/BuildingBackgroundController.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "client/presentation/camera/village/CameraMoveBehaviour.h"
#include "client/presentation/camera/village/CameraRotateBehaviours.h"
#include "engine/input/Input.h"
#include "ui/boards/IMessageBoardEvents.h"

#include <gmock/gmock.h>

namespace {

using BX::Core::SingletonManual;
using engine::PadPart;
using testing::ElementsAre;
using Device = CursorController::InputType;
using Mover = CameraMoveLookPointBehaviour;

/// Settings with round numbers: a swipe across the whole screen moves the camera by 100 metres, or turns it by 100
/// degrees for each of the two fingers. With "m_percentPoint": 0, the cameras look at points on the ground.
struct VillageCameraFiles {
    VillageCameraFiles() {
        m_content.Copy("resources/templates/scripts/CursorController.json");
        // The building's camera isn't in this list, so the manager has it only after SetMainCamera
        // asks for it.
        Add("scripts/CameraManagerVillage", R"({ "components": [
            { "type": "CameraManagerVillage", "m_cameraNames": ["camera_village"] } ] })");
        // From a height of 30 and with a pitch of 60, the camera looks at the ground 30 / sin 60 =
        // 34.6 metres away; its yaw starts at 5.
        Add("cameras/camera_village", R"({ "name": "camera_village", "position": [0, 30, -20], "rotation": [60, 5, 0],
            "components": [ { "type": "Camera" },
            { "type": "CameraSettingsBehaviour", "m_percentPoint": 0 },
            { "type": "CameraMoveLookPointBehaviour", "m_settings": "@" },
            { "type": "CameraMoveBehaviour", "m_settings": "@", "m_sensibility": 100 },
            { "type": "CameraZoomBehaviour", "m_settings": "@", "m_sensibility": 100, "m_isPCInput": true },
            { "type": "CameraRotateByTouchBehaviour", "m_settings": "@", "m_sensibility": 100 },
            { "type": "CameraRotateByMouseBehaviour", "m_settings": "@", "m_sensibility": 100 } ] })");
        Add("cameras/camera_pointing", R"({ "position": [0, 30, 0], "rotation": [90, 0, 0], "components": [
            { "type": "Camera" }, { "type": "CameraSettingsBehaviour", "m_percentPoint": 0 },
            { "type": "CameraZoomBehaviour", "m_settings": "@", "m_sensibility": 100, "m_isPCInput": true,
              "m_isLocalZoomIn": false } ] })");
        // The controller sits on the root and the camera on a child, so a test that has the camera
        // reaches the controller through RootOf.
        Add("cameras/camera_village_building", R"({ "name": "holder", "components": [
            { "type": "BuildingBackgroundController", "m_camera": "@eye", "m_defaultBackgroundColor": [1, 0, 0, 1],
              "m_settings": [{ "BuildingType": "Smithy", "ClearFlags": "Sky" }] } ],
            "children": [ { "name": "eye", "components": [ { "type": "Camera" }, { "type": "BlurEffect" },
                { "type": "CameraInteriorPostEffects", "m_blur": "@eye",
                  "m_effectsSettings": { "UsedMaterials": { "InteriorMaterial": "res:materials/look" } } } ] } ] })");
        m_content.Add("resources/materials/look.json", R"({ "type": "Material", "Shader": "Screen" })");
    }

private:
    void Add(const std::string& path, const std::string& text) const {
        m_content.Add("resources/templates/" + path + ".json", text);
    }
    const TestContent m_content;
};

// The files come first among the bases, so they are there while the managers load and until
// everything has ended. The fixture itself acts as the message board, so a test can raise its
// events directly.
struct VillageCamerasTest : VillageCameraFiles, AsyncHeadless, IMessageBoardEvents {
    VillageCamerasTest() {
        // The message board and the cursor controller are ready before the camera manager is
        // created, and the destructor removes all three in the reverse order.
        SingletonManual<IMessageBoardEvents>::SetInstance(this);
        engine::Scene::Create("village_center");
        Await(CursorController::CreateInstanceAsync());
        Await(CameraManagerVillage::CreateInstanceAsync());
        Cameras().SetMainCamera("camera_village");
        UseInputType(Device::Touch);
    }
    ~VillageCamerasTest() override {
        Await(CameraManagerVillage::DisposeInstanceAsync());
        Await(CursorController::DisposeInstanceAsync());
        SingletonManual<IMessageBoardEvents>::SetInstance(nullptr);
        // Errors are checked last, so those of the disposal count too.
        EXPECT_THAT(Errors, ElementsAre());
    }

    static CameraManagerVillage& Cameras() { return CameraManagerVillage::Instance(); }
    static engine::SceneObject& GetCameraObject() { return Cameras().GetMainCamera()->GetObject(); }
    static CameraSettingsBehaviour& Settings() { return *GetCameraObject().Get<CameraSettingsBehaviour>(); }
    // Uses the look point that the settings stored last; after moves by code, tests call
    // UpdateLookPoint() first.
    static float Distance() { return Vector3f::Distance(GetCameraObject().Position(), Settings().LookPoint()); }
    // Maps the angle to the range from -180 to 180, so 355 becomes -5 and a turn past 0 has no
    // jump.
    static float Yaw() { return std::remainder(GetCameraObject().EulerAngles().Y, 360.f); }
    static float Pitch() { return GetCameraObject().EulerAngles().X; }

    // A frame takes 0.02 seconds, so 50 frames make one second.
    void Step(int32_t frames = 1) {
        while (frames-- > 0) App->Step(0.02);
    }
    void UseInputType(Device device) {
        CursorController::Instance().ForcedInputType = device;
        Step(2);
    }
    // All events of one call belong to the same frame, so two fingers can move at the same time.
    // The frame that follows them has to be included when a test counts frames.
    template <class... E> void Report(E... events) {
        (engine::Input::Current().Report(events), ...);
        Step();
    }
    /// Converts fractions of the screen's longer side to pixels.
    static Vector2f ScreenPoint(float x, float y) {
        const Vector3f pixels = Vector3Extensions::FromCorrectedPercent({x, y, 0});
        return {pixels.X, pixels.Y};
    }
    /// Holds the stick for `frames` + 1 frames: the first Report also runs one.
    void HoldStick(PadPart part, float value, int32_t frames) {
        Report(engine::PadChange{part, value});
        Step(frames);
        Report(engine::PadChange{part, 0});
    }
};

TEST_F(VillageCamerasTest, TheGroundFollowsAFingerAndKeepsGliding) {
    const Vector3f start = GetCameraObject().Position();
    Report(engine::FingerDown{7, ScreenPoint(0.5f, 0.3f)});
    Report(engine::FingerMove{7, ScreenPoint(0.505f, 0.3f)});
    EXPECT_EQ(GetCameraObject().Position(), start) << "a finger that trembles isn't dragging";
    Report(engine::FingerMove{7, ScreenPoint(0.52f, 0.3f)});
    // The move to 0.52 started the drag and doesn't count, so 0.62 - 0.52 = 0.1 of the screen
    // gives 10 metres.
    Report(engine::FingerMove{7, ScreenPoint(0.62f, 0.3f)});
    const Vector3f dragged = GetCameraObject().Position() - start;
    EXPECT_NEAR(dragged.magnitude(), 10, 0.01f) << "without the distance that started the drag";
    // The camera goes left when the finger goes right; that way the ground follows the finger.
    EXPECT_LT(Vector3f::Angle(dragged, -GetCameraObject().Right()), 0.1f);
    EXPECT_EQ(dragged.Y, 0);

    Report(engine::FingerUp{7});
    // With the frame of the Report, this is 0.28 seconds after the release; two more frames make
    // 0.32 and pass the end of the glide.
    Step(13);
    const float distance = (GetCameraObject().Position() - start).magnitude();
    EXPECT_GT(distance, 15);
    Step(2);
    const Vector3f end = GetCameraObject().Position();
    Step(10);
    EXPECT_EQ(GetCameraObject().Position(), end) << "the ground stops after 0.3 seconds";

    Report(engine::FingerDown{7, ScreenPoint(0.5f, 0.3f)});
    // Finger 8 lands in the frame in which finger 7 moves, so finger 7 doesn't drag alone. The
    // later move of finger 8 by 0.005 is too short to start a drag.
    Report(engine::FingerMove{7, ScreenPoint(0.6f, 0.3f)}, engine::FingerDown{8, ScreenPoint(0.7f, 0.3f)});
    Report(engine::FingerUp{7});
    Report(engine::FingerMove{8, ScreenPoint(0.705f, 0.3f)});
    EXPECT_LT(Vector3f::Distance(GetCameraObject().Position(), end), 0.01f)
        << "the other finger has to start its own drag";
}

TEST_F(VillageCamerasTest, TheCameraSpringsBackFromTheEdgeOfTheVillage) {
    const auto distanceFromCenter = [] {
        return Vector3f(Settings().LookPoint() - Settings().VillageCenter).magnitude();
    };
    Report(engine::FingerDown{1, ScreenPoint(0, 0)});
    // The first move starts the drag, and the other eleven ask for 0.88 of the screen, or 88
    // metres. That is more than the camera may go, so it stops at 85.
    for (int32_t i = 1; i <= 12; i++) Report(engine::FingerMove{1, ScreenPoint(0.08f * float(i), 0)});
    Step();
    EXPECT_NEAR(distanceFromCenter(), 85, 0.1f) << "10 metres beyond the edge";
    Report(engine::FingerUp{1});
    Step(10);
    EXPECT_GT(distanceFromCenter(), 78);
    Step(40);
    EXPECT_NEAR(distanceFromCenter(), 75, 0.1f);
}

TEST_F(VillageCamerasTest, FingersWheelAndTriggersZoom) {
    const float start = Distance(), farPlane = Cameras().GetMainCamera()->FarPlane;
    const float yaw = Yaw();
    // The arguments are half the distance between the fingers, before and after; a growing
    // distance zooms in.
    const auto pinch = [&](float from, float to) {
        Report(engine::FingerDown{1, ScreenPoint(0.5f - from, 0.3f)},
               engine::FingerDown{2, ScreenPoint(0.5f + from, 0.3f)});
        for (int32_t i = 1; i <= 20; i++) {
            const float half = std::lerp(from, to, float(i) / 20);
            Report(engine::FingerMove{1, ScreenPoint(0.5f - half, 0.3f)},
                   engine::FingerMove{2, ScreenPoint(0.5f + half, 0.3f)});
        }
        Step();
    };
    const auto lift = [&] {
        Report(engine::FingerUp{1}, engine::FingerUp{2});
        Step(60);
    };
    // The fingers part by 2 * 0.05 = 0.1 of the screen, which is 10 metres less the part that
    // starts the gesture.
    pinch(0.1f, 0.15f);
    EXPECT_NEAR(Distance(), start - 9.5f, 1) << "without the distance that started the gesture";
    EXPECT_NEAR(Cameras().GetMainCamera()->FarPlane - farPlane, Distance() - start, 0.01f);
    EXPECT_NEAR(Yaw(), yaw, 0.01f) << "only fingers that move in the same direction rotate the camera";
    lift();
    // This asks for about 50 metres, more than the camera has left, so it stops at 6. The pinch
    // after it asks for about 78 metres and stops at 55.
    pinch(0.05f, 0.3f);
    EXPECT_NEAR(Distance(), 6, 0.01f) << "nearer than the limit, until the fingers are lifted";
    lift();
    EXPECT_NEAR(Distance(), 9, 0.1f);
    pinch(0.4f, 0.01f);
    EXPECT_NEAR(Distance(), 55, 0.01f);
    lift();
    EXPECT_NEAR(Distance(), 50, 0.1f);

    UseInputType(Device::MouseKeyboard);
    Report(engine::WheelTurn{1});
    Step(5);
    EXPECT_NEAR(Distance(), 40, 0.1f) << "each step of the wheel counts once";
    UseInputType(Device::Gamepad);
    HoldStick(PadPart::Triggers, 1, 4);
    Step(5);
    EXPECT_NEAR(Distance(), 30, 0.1f) << "2 metres per frame";
}

TEST_F(VillageCamerasTest, TheWheelZoomsToThePointUnderTheMouse) {
    Cameras().SetMainCamera("camera_pointing");
    UseInputType(Device::MouseKeyboard);
    const auto turn = [&](float steps) {
        // The mouse is far to the right at about half the height, so zooming in moves the camera
        // along X and hardly along Z.
        Report(engine::MouseMove{ScreenPoint(0.9f, 0.28f), {}}, engine::WheelTurn{steps});
        Step(100);
        return GetCameraObject().Position();
    };
    const Vector3f nearer = turn(1);
    EXPECT_GT(nearer.X, 3);
    EXPECT_NEAR(nearer.Z, 0, 0.1f);
    // Four steps ask for 40 metres, which would pass the limit of 50.
    const Vector3f far = turn(-4);
    EXPECT_NEAR(far.X, nearer.X, 0.1f) << "the camera moves straight back, within its limits";
    EXPECT_NEAR(far.Y, 50, 0.1f);
}

TEST_F(VillageCamerasTest, TwoFingersTurnTheCameraUpToItsLimit) {
    const Vector3f lookPoint = Settings().LookPoint();
    const auto drag = [&](Vector2f offset) {
        Report(engine::FingerDown{1, ScreenPoint(0.4f, 0.3f)}, engine::FingerDown{2, ScreenPoint(0.6f, 0.3f)});
        Report(engine::FingerMove{1, ScreenPoint(0.4f + offset.X, 0.3f + offset.Y)},
               engine::FingerMove{2, ScreenPoint(0.6f + offset.X, 0.3f + offset.Y)});
    };
    const auto lift = [&] { Report(engine::FingerUp{1}, engine::FingerUp{2}); };
    // Each of the two fingers adds its share: 2 * 100 * 0.05 = 10 degrees to the side, and 2 * 100
    // * 0.02 = 4 degrees of pitch.
    drag({-0.05f, 0.02f});
    EXPECT_NEAR(Yaw(), 5 - 10, 0.01f) << "the angle passes 0";
    EXPECT_NEAR(Pitch(), 60 - 4, 0.01f);
    // The camera turns around the look point: calculated anew from its position and rotation, the
    // point is still the same.
    EXPECT_LT(Vector3f::Distance(Settings().GetLookPoint(GetCameraObject().Position(), GetCameraObject().Rotation()),
                                 lookPoint),
              0.01f);
    lift();
    // A turn of 60 degrees from -5 would reach -65, so the outer limit holds it at -45. After the
    // lift, it springs back to the inner limit, -15.
    drag({-0.3f, 0.2f});
    EXPECT_NEAR(Yaw(), 5 - 50, 0.01f) << "30 degrees beyond the limit, until the fingers are lifted";
    EXPECT_NEAR(Pitch(), 60 - 9, 0.01f); // the limit: in this direction, fingers can't pass it
    lift();
    Step(300);
    EXPECT_NEAR(Yaw(), 5 - 20, 0.2f);
    // This asks for 60 degrees more than 51, which would pass the vertical.
    drag({0, -0.3f});
    EXPECT_NEAR(Pitch(), 89, 2) << "the camera stops above the village";
    lift();

    Step(300);
    const float yaw = Yaw();
    drag({0, 0});
    Report(engine::FingerUp{1});
    Report(engine::FingerMove{2, ScreenPoint(0.5f, 0.3f)});
    Report(engine::FingerDown{1, ScreenPoint(0.4f, 0.3f)});
    EXPECT_NEAR(Yaw(), yaw, 0.01f) << "moves of a single finger don't turn the camera, even when another joins it";
    lift();

    UseInputType(Device::MouseKeyboard);
    Report(engine::MouseMove{ScreenPoint(0.3f, 0.3f), {}}, engine::MouseClick{engine::MouseButton::Right, true});
    Report(engine::MouseMove{ScreenPoint(0.4f, 0.3f), {}});
    EXPECT_NEAR(Yaw(), yaw, 0.1f) << "in the village, the right mouse button does nothing";
}

TEST_F(VillageCamerasTest, AStickMovesOrTurnsTheCamera) {
    UseInputType(Device::Gamepad);
    const Vector3f start = GetCameraObject().Position();
    HoldStick(PadPart::RightStickX, 1, 9);
    Step(10);
    EXPECT_NEAR((GetCameraObject().Position() - start).magnitude(), 20, 0.1f) << "2 metres per frame";
    EXPECT_LT(Vector3f::Angle(GetCameraObject().Position() - start, GetCameraObject().Right()), 0.1f);
    const float yaw = Yaw();
    // While the shoulder button is held, the same stick turns the camera instead of moving it; 100
    // frames of 0.02 degrees make 2.
    Report(engine::PadChange{PadPart::RightShoulder, 1});
    HoldStick(PadPart::RightStickX, 1, 99);
    EXPECT_NEAR(Yaw(), yaw + 2, 0.1f) << "0.02 degrees per frame";
}

TEST_F(VillageCamerasTest, OtherCodeCanShowThePlayerAnObject) {
    BXList<Mover::State> states;
    Subscriptions subscriptions;
    subscriptions.Add(Cameras().EventMoveLookPointStateChanged,
                      [&](const Mover&, Mover::State state) { states.Add(state); });
    const Mover& mover = *GetCameraObject().Get<Mover>();
    // The time grows with the distance, between 1 and 40 metres.
    EXPECT_FLOAT_EQ(mover.GetMoveTime(0.5f), 0.33f);
    // 20.5 is halfway between 1 and 40 metres, so the time is halfway between 0.33 and 1 second.
    EXPECT_FLOAT_EQ(mover.GetMoveTime(20.5f), 0.665f);
    EXPECT_FLOAT_EQ(mover.GetZoomTime(100), 3);

    Cameras().DisableCameraInput(); // the player can only watch
    Cameras().MoveLookPointTo({10, 0, 10});
    Step(60);
    Settings().UpdateLookPoint();
    EXPECT_LT(Vector3f::Distance(Settings().LookPoint(), {10, 0, 10}), 0.01f);
    Cameras().ZoomCamera(20);
    // The second call, during the same zoom, must not report a state again.
    Cameras().ZoomCamera(20);
    EXPECT_THAT(states, ElementsAre(Mover::State::Moving, Mover::State::Idle, Mover::State::Moving));
    // The change of camera stops the zoom and reports Idle, the fourth state.
    Cameras().SetMainCamera("camera_village_building");
    EXPECT_EQ(mover.CurrentState(), Mover::State::Idle) << "the movement was stopped";
    EXPECT_EQ(states.Count(), 4);
    Cameras().MoveLookPointTo({}); // does nothing, because this camera can't be moved

    Cameras().SetMainCamera("camera_village");
    Cameras().ZoomCamera(20);
    Step(200);
    Settings().UpdateLookPoint();
    EXPECT_NEAR(Distance(), 20, 0.01f);
    Cameras().SetCameraDefault("camera_village");
    EXPECT_EQ(GetCameraObject().Position(), Vector3f(0, 30, -20));
}

TEST_F(VillageCamerasTest, CodeThatControlsTheCameraReturnsItToThePlayer) {
    std::string notifications;
    Subscriptions subscriptions;
    subscriptions.Add(Cameras().Input().EventTouchStart,
                      [&](int32_t id, auto&) { notifications += "+" + std::to_string(id); });
    subscriptions.Add(Cameras().Input().EventTouchFinish,
                      [&](int32_t id, auto&) { notifications += "-" + std::to_string(id); });
    // Empties the text as it returns it, so each check sees just the events since the last one.
    const auto popNotifications = [&] { return std::exchange(notifications, {}); };
    Cameras().EnableCameraInput(); // without a DisableCameraInput before, it must do nothing
    Report(engine::FingerDown{1, ScreenPoint(0.5f, 0.3f)});
    // The number is the id that the camera input gives out, not that of the finger: the left mouse
    // button also gets 0 later.
    EXPECT_EQ(popNotifications(), "+0");
    EventShowMessage.SafeInvoke();
    EXPECT_EQ(popNotifications(), "-0");
    EventShowMessage.SafeInvoke();
    Cameras().DisableCameraInput();
    // Hiding the boards ends the block of both messages but not that of DisableCameraInput(), so
    // the input stays off.
    EventAllMessageBoardsHidden.SafeInvoke();
    EXPECT_FALSE(Cameras().IsCameraInputActive());
    const Vector3f start = GetCameraObject().Position();
    Report(engine::FingerMove{1, ScreenPoint(0.9f, 0.3f)});
    EXPECT_EQ(GetCameraObject().Position(), start);
    EXPECT_EQ(popNotifications(), "");
    Cameras().EnableCameraInput();
    EXPECT_EQ(popNotifications(), "+0") << "the finger is still on the screen";
    UseInputType(Device::MouseKeyboard);
    EXPECT_EQ(popNotifications(), "-0");

    Report(engine::MouseMove{ScreenPoint(0.5f, 0.3f), {}}, engine::MouseClick{engine::MouseButton::Left, true},
           engine::KeyChange{engine::Key::D, true});
    EXPECT_EQ(popNotifications(), "+0+3"); // the left mouse button and the keyboard
    // A y of -1 is off the screen. The button stays pressed, so the touch starts again when the
    // mouse returns.
    Report(engine::MouseMove{ScreenPoint(0.5f, -1), {}}, engine::KeyChange{engine::Key::D, false});
    EXPECT_EQ(popNotifications(), "-0-3") << "the mouse has left the screen";
    Report(engine::MouseMove{ScreenPoint(0.5f, 0.1f), {}});
    EXPECT_EQ(popNotifications(), "+0");

    Cameras().DisableCameraBehaviour<CameraMoveBehaviour>("camera_village");
    Report(engine::MouseMove{ScreenPoint(0.7f, 0.1f), {}});
    Step(2);
    EXPECT_EQ(GetCameraObject().Position(), start);
    Cameras().EnableCameraBehaviour<CameraMoveBehaviour>("camera_village");
    Step(2);
    Report(engine::MouseMove{ScreenPoint(0.8f, 0.1f), {}});
    EXPECT_NE(GetCameraObject().Position(), start);
}

TEST_F(VillageCamerasTest, ABuildingHasItsOwnCameraAndItsBlur) {
    const auto village = Cameras().GetMainCamera();
    int32_t changes = 0;
    Subscriptions subscriptions;
    subscriptions.Add(Cameras().EventMainCameraChanged, [&](const auto&) { changes++; });
    EXPECT_THROW(Cameras().GetCamera("camera_village_building"), base::Exception);
    const auto camera = Cameras().SetMainCamera("camera_village_building");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Cameras().GetCamera("camera_village_building"), camera);
    EXPECT_TRUE(camera->IsActiveAndEnabled() && !village->IsActiveAndEnabled());

    auto& background = *RootOf(GetCameraObject()).Get<BuildingBackgroundController>();
    background.UpdateBackground(VillageBuildingType::Smithy);
    EXPECT_EQ(camera->Clear, engine::CameraClear::Sky);
    // The Smithy's own entry asks for the sky; the Shrine has none and gets the red default.
    background.UpdateBackground(VillageBuildingType::Shrine);
    EXPECT_EQ(camera->Clear, engine::CameraClear::Color);
    EXPECT_EQ(camera->Background.Red, 1);

    const auto blur = GetCameraObject().Get<engine::BlurEffect>();
    Cameras().SetActivePostEffects(true);
    Cameras().SetActivePostEffects(true);
    // The blur grows over time: 2 iterations after 6 frames and 5 after 14. It fades in the same
    // way once the last request is withdrawn.
    Step(6);
    EXPECT_EQ(blur->Iterations, 2);
    Step(8);
    EXPECT_EQ(blur->Iterations, 5);
    EXPECT_FALSE(camera->IsStatic) << "the room may still be loading";
    // With nothing new to show, the camera becomes static within these three seconds;
    // RequestRedraw() ends that by the next frame.
    Step(150);
    EXPECT_TRUE(camera->IsStatic);
    CameraManagerVillage::RequestRedraw();
    Step();
    EXPECT_FALSE(camera->IsStatic);
    Cameras().SetActivePostEffects(false);
    Step(20);
    EXPECT_TRUE(blur->IsOn()) << "it was turned on twice, and off only once";
    Cameras().SetActivePostEffects(false);
    Step(6);
    EXPECT_EQ(blur->Iterations, 2);
    Step(8);
    EXPECT_FALSE(blur->IsOn());

    int32_t ends = 0;
    // The callback must come even without a clip, or code that waits for it would never go on.
    Cameras().PlayCameraAnimation("camera_village_intro_1", [&] { ends++; });
    EXPECT_EQ(ends, 1) << "without its clip, the animation ends immediately";
}

// ---- Battle cameras

struct FlyingCamerasTest : engine::Headless {
    engine::SceneObject& CameraObject = engine::Scene::Create("eye");
};

TEST_F(FlyingCamerasTest, AFlightRisesFliesAndComesDown) {
    auto& camera = CameraObject.Add<MovingCameraController>();
    int32_t ends = 0;
    Subscriptions subscriptions;
    subscriptions.Add(camera.EventFinishMoving, [&] { ends++; });
    const auto fly = [&](int32_t frames) {
        for (; frames > 0; frames--) {
            App->Step(0.1);
            camera.LateTick();
        }
        return ends;
    };
    // All speeds are 5 metres per second: the climb takes 2 seconds, the flight 20, and the descent 1.
    camera.StartFlying({0, 0, 10}, {100, 0, 10}, /*finishViewPointHeight*/ 10, /*climbHeight*/ 10,
                       /*downhillHeight*/ 5);
    fly(20);
    EXPECT_LT(Vector3f::Distance(CameraObject.Position(), {0, 10, 0}), 0.6f);
    EXPECT_NEAR(CameraObject.EulerAngles().X, 45, 0.1f) << "the camera still looks at the first point";
    // This reaches frame 222, or 22.2 seconds, shortly before the whole flight of 23 seconds ends;
    // the next 20 frames pass its end.
    EXPECT_EQ(fly(202), 0);
    EXPECT_EQ(fly(20), 1);
    // The camera looks at the second point from 10 metres away, at the same angle as at the first.
    EXPECT_LT(Vector3f::Distance(CameraObject.Position(), {100, 7.07f, 2.93f}), 0.1f);

    // Both points are the same and no height is added. The end must be reported in the first frame
    // and not again in the five after it.
    camera.StartFlying(CameraObject.Position() + Vector3f::forward, CameraObject.Position() + Vector3f::forward, 1, 0,
                       0);
    EXPECT_EQ(fly(1), 2) << "a flight without a distance ends immediately";
    EXPECT_EQ(fly(5), 2);
}

TEST_F(FlyingCamerasTest, ADeveloperFliesByKeysAndMouse) {
    auto& camera = CameraObject.Add<FreeCameraController>();
    const auto frame = [&](auto... events) {
        (engine::Input::Current().Report(events), ...);
        App->Step(0.5);
        camera.LateTick();
    };
    // One frame of 0.5 seconds moves the camera by 1 metre, so its speed is 2 metres per second.
    frame(engine::KeyChange{engine::Key::W, true});
    EXPECT_EQ(CameraObject.Position(), Vector3f(0, 0, 1));
    // With the left button held, a move of 20 turns the camera by 10 degrees, or half a degree for
    // each unit.
    frame(engine::KeyChange{engine::Key::W, false}, engine::MouseClick{engine::MouseButton::Left, true},
          engine::MouseMove{{}, {20, 0}});
    EXPECT_NEAR(CameraObject.EulerAngles().Y, 10, 0.01f);
}

}
