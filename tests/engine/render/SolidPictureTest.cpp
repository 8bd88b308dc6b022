#include "engine/render/Atmosphere.h"
#include "engine/render/Drawn.h"
#include "engine/render/MeshRenderer.h"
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

    Scene::Create("evening").Add<SceneAtmosphere>().Atmosphere = Resources::Load<Atmosphere>("atmospheres/winter");
    ExpectPicture(DrawFrame(), "scene_winter");
}

}
}
