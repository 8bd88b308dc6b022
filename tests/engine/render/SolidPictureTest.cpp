#include "engine/render/Atmosphere.h"
#include "engine/device/Screen.h"
#include "engine/render/Drawn.h"
#include "engine/render/MeshRenderer.h"
#include "engine/resources/Model.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"

namespace engine {
namespace {

TEST_F(Drawn, TryModels) {
    Screen::Current().SetSize({960, 540}, false);
    auto& camera = Scene::Create("camera").Add<Camera>();
    camera.FieldOfView = 46;
    camera.Object().SetPosition({0, 9.2f, 3});
    camera.Object().LookAt({0, 3, 14});
    const std::string folder = "/work/looks/content/generated/resources/models/";
    const auto add = [&](const char* name, Vector3f place) -> SceneObject& {
        const auto model = Model::Read(base::ReadFile(folder + name + ".glb")).MakeTemplate([](const std::string& name) { return Resources::Load<Material>("materials/" + name); });
        return Instantiate(*model, {.Position = place});
    };
    add("arenas/breendalen", {});
    float x = -4;
    for (const char* name : {"characters/swordsman", "characters/brynhildr", "characters/witch"}) add(name, {x += 2, 3.6f, 12.5f}).SetEulerAngles({0, 180, 0});
    ExpectPicture(DrawFrame(), "models");
    Scene::Create("dusk").Add<SceneAtmosphere>().Atmosphere = Resources::Load<Atmosphere>("atmospheres/dusk");
    camera.Object().SetPosition({10, 14, -50});
    camera.Object().LookAt({0, 3, 0});
    ExpectPicture(DrawFrame(), "models2");
}

}
}
