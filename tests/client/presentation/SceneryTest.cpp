/*
 * Checks small parts of the scenery and its helpers, mostly on scenes made for the test.
 * Behaviours that depend on time are stepped by an eighth of a second, so that their state can be
 * worked out exactly, and water is compared with pictures. Material helpers are checked for
 * sharing: equal outlines get the same material, and a group gives the originals back when it
 * ends.
 */
#include "app/TestContent.h"
#include "app/utils/ColorExt.h"
#include "base/RecordJson.h"
#include "client/presentation/scenery/AnimationEffectSpawner.h"
#include "client/presentation/scenery/SceneryBehaviours.h"
#include "client/presentation/scenery/Water.h"
#include "client/presentation/scenery/ZRLightmapSettings.h"
#include "client/presentation/utils/MaterialBehaviours.h"
#include "client/presentation/utils/MeshUtils.h"
#include "client/presentation/utils/PictureUtils.h"
#include "engine/Headless.h"
#include "engine/render/DrawingTest.h"
#include "engine/render/MeshRenderer.h"
#include "engine/resources/Model.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"

namespace engine {
namespace {

TEST_F(DrawingTest, WaterShowsObjectsAboveAndInIt) {
    auto& camera = Scene::Create("camera").Add<Camera>();
    camera.FieldOfView = 40;
    camera.GetObject().SetPosition({1, 0.25f, 10});
    camera.GetObject().LookAt({0, 0.2f, 0});
    const auto model = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb"));
    const auto scene =
        model.MakeTemplate([](const std::string& name) { return Resources::Load<Material>("materials/" + name); });
    SceneObject& root = Instantiate(*scene);
    Water& water = root.Find("water")->Add<Water>();
    for (const auto& [mode, name] :
         {std::pair(WaterMode::Reflective, "water_mirror"), std::pair(WaterMode::Refractive, "water_clear")}) {
        // Each mode is set up and taken down again, so the second picture owes nothing to the
        // first.
        water.Init(mode);
        ExpectPicture(DrawFrame(), name);
        water.DeInit();
    }
}

struct TorchFile {
    TorchFile() {
        Content.Add("resources/torch.json", R"({"name": "torch", "components": [
            {"type": "Light", "Color": [0, 0, 0, 1]}, {"type": "LightDynamicController", "m_keys": [
                {"m_length": 0.5, "m_color": [0, 0, 0, 1]}, {"m_length": 1, "m_color": [1, 0, 0, 1]}]}]})");
    }
    const TestContent Content;
};
// TorchFile comes first among the bases, so the file exists before the program starts and until it
// has ended.
struct TorchTest : TorchFile, Headless {};

TEST_F(TorchTest, FlickersFromKeyToKey) {
    const auto light = Instantiate(*Resources::Load<SceneObject>("torch")).Get<Light>();
    // Six steps make 0.75 s, which is 0.25 s into the fade that takes one second, so three
    // quarters of the red are left.
    for (int i = 0; i < 6; i++) App->Step(0.125);
    EXPECT_NEAR(light->Color.Red, 0.75f, 0.01f);  // red after 0.5 s, and black again one second later
    EXPECT_NEAR(light->Color.Opacity, 11, 0.01f); // its intensity: originally 1, and keys add 10 by default
}

TEST_F(Headless, ABirdCrossesTheSceneOnce) {
    SceneObject& object = Scene::Create("bird");
    auto& animation = object.Add<Animation>();
    animation.Clip = base::Make<AnimationClip>();
    animation.Clip->Length = 2;
    auto& bird = object.Add<AnimationEffectSpawner>();
    bird.Init();
    // At double speed, the clip of 2 s takes 1 s, or 8 steps: after 7 the bird still flies, after
    // 10 it has arrived.
    bird.SetSpeed(2);
    object.SetActive(false);
    int32_t arrivals = 0;
    bird.OnClipComplete += [&](auto&, const AnimationClip& clip) { arrivals += &clip == animation.Clip.Get(); };
    bird.Play();
    for (int i = 0; i < 7; i++) App->Step(0.125);
    EXPECT_TRUE(object.IsActive() && arrivals == 0);
    for (int i = 0; i < 3; i++) App->Step(0.125);
    EXPECT_TRUE(!object.IsActive() && arrivals == 1);
    bird.DeInit();
}

/// A battle can't start without the arena's light settings.
TEST_F(Headless, EachArenaHasLightSettings) {
    for (const std::string arena : {"lindisfarne", "paris", "trollheim", "breendalen", "nemeton"}) {
        for (const LightmapQuality quality : base::EnumValues<LightmapQuality>()) {
            const std::string path = ZRLightmapSettings::GetPath(arena + "_optimized", quality);
            const auto settings = Resources::Load<ZRLightmapSettings>(path);
            // The loop below reads through settings, so a missing file has to end the test here.
            ASSERT_TRUE(settings) << path;
            for (const auto& lightmap : settings->Lightmaps)
                EXPECT_TRUE(lightmap.LightmapColor && lightmap.LightmapDir && lightmap.Side > 0) << path;
        }
    }
}

TEST(ColorExt, WritesColoursInTheFormatOfTextTags) {
    // Values are limited to the range from 0 to 1, and fractions are cut off: 0.999 * 255 = 254.7
    // gives FE, and 0.5 * 255 = 127.5 gives 7F.
    EXPECT_EQ(ColorExt::ToHtmlString({2, -1, 0.999f, 0.5f}), "#FF00FE7F");
}

TEST_F(Headless, ImagesWithTheSameOutlineShareItsMaterial) {
    auto &first = Scene::Create("first").Add<Image>(), &second = Scene::Create("second").Add<Image>();
    ImageUtils::SetOutline(first, {1, 0, 0, 1});
    ImageUtils::SetOutline(second, {1, 0, 0, 1});
    const auto red = first.Material;
    EXPECT_EQ(second.Material, red);
    ImageUtils::SetOutline(first, {0, 1, 0, 1});
    EXPECT_NE(first.Material, red);
    // The red material must be found again here, not made anew, although the first image has used
    // another since.
    ImageUtils::SetOutline(first, {1, 0, 0, 1});
    EXPECT_EQ(first.Material, red);
}

TEST_F(Headless, AGroupOfImagesChangesTogether) {
    SceneObject& card = Scene::Create("card");
    const auto frame = base::Make<Material>("Sprites/Default");
    std::array<Handle<Image>, 3> images;
    for (auto& image : images) image = Scene::Create("image", card).Add<Image>();
    // The third image is left without a material of its own, and DeInit() must restore that as
    // well.
    images[0]->Material = images[1]->Material = frame;
    auto& group = card.Add<MaterialGroup>();
    base::Populate(group, R"({"_applicationTargets": "Image"})");
    group.Init();
    int copies = 0;
    group.ForEachMaterial([&](Material&) { ++copies; });
    EXPECT_EQ(copies, 2); // of the frame, and of the default material
    EXPECT_EQ(images[0]->Material, images[1]->Material);
    EXPECT_NE(images[0]->Material, frame);
    group.DeInit();
    EXPECT_EQ(images[0]->Material, frame);
    EXPECT_EQ(images[2]->Material, nullptr);
}

/// Some skeletons have another name for the bone of the upper lip.
TEST_F(Headless, MeshesFindTheirBonesByName) {
    SceneObject& hero = Scene::Create("hero");
    SceneObject& hips = Scene::Create("Hips", hero);
    SceneObject& hand = Scene::Create("hand", Scene::Create("arm", hips));
    SceneObject& nub = Scene::Create("Bip001 Ponytail1Nub", hips);
    auto& renderer = Scene::Create("body", hero).Add<SkinnedMeshRenderer>();
    // The result has to keep the order of the names, since the vertices of a mesh refer to bones
    // by index. An unknown name such as "tail" therefore leaves an empty place, and the bones may
    // lie at any depth below the hero.
    MeshUtils::SetBonesOrder(hero, renderer, {"hand", "Hips", "Bone_Upper_Lip", "tail"});
    EXPECT_EQ(renderer.Bones, (BXList<Handle<SceneObject>>{hand, hips, nub, nullptr}));
}

}
}
