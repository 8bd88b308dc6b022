#include "engine/render/Atmosphere.h"
#include "engine/render/Drawn.h"
#include "engine/render/Highlighter.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PictureEffect.h"
#include "engine/render/Projector.h"
#include "engine/render/Quality.h"
#include "engine/resources/Model.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"
#include "engine/text/TextMesh.h"

namespace engine {
namespace {

/// Ground, sea, metal, a fire, and a post that bends and wears the colour of its team, in the light of a day and of a
/// winter evening.
TEST_F(Drawn, Scenes) {
    auto& camera = Scene::Create("camera").Add<Camera>();
    camera.FieldOfView = 40;
    camera.GetObject().SetPosition({1, 3.5f, -7});
    camera.GetObject().LookAt({0, 0.7f, 0.5f});
    const auto model = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb"));
    const auto scene =
        model.MakeTemplate([](const std::string& name) { return Resources::Load<Material>("materials/" + name); });
    SceneObject& first = Instantiate(*scene);
    first.Find("foot/top")->SetEulerAngles({0, 0, 50});
    auto& post = *first.Find("post")->Get<MeshRenderer>();
    PropertyBlock own;
    own.SetColor("_TeamColor", {0.18f, 0.43f, 0.8f, 1});
    post.SetBlock(own);

    // Something clear, with a text behind and one before it.
    auto& ghost = Scene::Create("ghost").Add<MeshRenderer>();
    ghost.GetObject().SetPosition({-2.6f, 0, -1});
    ghost.Mesh = post.Mesh;
    PropertyBlock half;
    half.SetNumber("_Alpha", 0.5f);
    ghost.SetBlock(half);
    const auto write = [](const char* text, Vector3f place) {
        auto& mesh = Scene::Create("text").Add<TextMesh>();
        mesh.SetText(text);
        mesh.SetStyle({.Size = 60, .Anchor = TextAnchor::MiddleCenter});
        mesh.GetObject().SetPosition(place);
    };
    write("behind", {-2.6f, 1.2f, 0});
    write("before", {-2.2f, 0.5f, -2});
    ExpectPicture(DrawFrame(), "scene_day");

    Quality::Current().Samples = 4;
    Quality::Current().ShadowCascades = 4;
    own.SetNumber("_Outline", 4);
    own.SetColor("_OutlineColor", {1, 0.9f, 0.3f, 1});
    post.SetBlock(own);
    Scene::Create("evening").Add<SceneAtmosphere>().Atmosphere = Resources::Load<Atmosphere>("atmospheres/winter");
    ExpectPicture(DrawFrame(), "scene_winter");
}

/// Marks on the ground, a line that shows through, and what is done to the finished picture.
TEST_F(Drawn, Effects) {
    auto& camera = Scene::Create("camera").Add<Camera>();
    camera.FieldOfView = 40;
    camera.GetObject().SetPosition({1, 3.5f, -7});
    camera.GetObject().LookAt({0, 0.7f, 0.5f});
    const auto model = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb"));
    SceneObject& scene = Instantiate(*model.MakeTemplate([](auto&) { return nullptr; }));

    auto& mark = Scene::Create("mark").Add<Projector>();
    mark.GetObject().SetPosition({1.6f, 0.3f, -0.3f}); // over the edge of the cube
    mark.GetObject().SetEulerAngles({0, 20, 0});
    mark.Size = {2, 2, 2};
    Picture rings{{64, 64}, {}, {}};
    for (int i = 0; i < 64 * 64; ++i) {
        const double away = std::hypot(i % 64 - 32, i / 64 - 32);
        rings.Pixels.push_back({170, 20, 20, uint8_t(away < 30 && int(away) % 10 < 6 ? 255 : 0)});
    }
    mark.Sprite = base::Make<Sprite>(base::Make<Texture>(std::move(rings)));

    auto& line = scene.Find("fire")->Add<Highlighter>();
    line.SeeThrough = true;
    line.ConstantOn({0.2f, 1, 1, 1});
    scene.Find("fire")->SetPosition({1.7f, 0, 0.2f}); // half behind the post
    auto& vignette = camera.GetObject().Add<VignetteEffect>();
    vignette.Material = base::Make<Material>("Screen");
    vignette.Material->SetNumber("_Vignette", 0.5f);
    vignette.Material->SetColor("_VignetteColor", {0.7f, 0, 0, 1});
    ExpectPicture(DrawFrame(), "effects");

    vignette.SetOn(false);
    camera.GetObject().Add<BlurEffect>();
    camera.GetObject().LookAt(camera.GetObject().Position() + Vector3f(0.55f, 0.45f, 0.45f));
    camera.GetObject().Add<SunShaftsEffect>();
    ExpectPicture(DrawFrame(), "effects_blur");
}

}
}
