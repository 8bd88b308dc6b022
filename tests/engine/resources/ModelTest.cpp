/*
 * Reads glTF files and checks what a good one turns into, and that a bad one ends in a
 * FormatException instead of a crash or a flood of memory. The first two tests start from the same
 * scene file, which the second damages in one spot at a time. The last one packs JSON written here
 * with MakeModelFile.
 */
#include "engine/resources/Model.h"

#include "base/Errors.h"
#include "base/File.h"
#include "base/Text.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/resources/ModelFile.h"

#include <gmock/gmock.h>

namespace engine {
namespace {

base::Bytes ReadSceneFile() { return base::ReadFile("tests/engine/resources/models/scene.glb"); }

TEST(Model, BecomesATemplateInTheGamesAxes) {
    std::vector<std::string> materials;
    const Model model = Model::Read(ReadSceneFile());
    // The callback supplies the material for a name in the file; the names are recorded to see
    // which were asked for.
    const auto scene = model.MakeTemplate([&](const std::string& name) {
        materials.push_back(name);
        return base::Make<Material>("Mobile/Diffuse");
    });
    EXPECT_THAT(materials, testing::Contains("painted"));
    EXPECT_THAT(materials, testing::Contains("water"));
    const Bounds gold = scene->Find("gold")->Get<MeshRenderer>()->Mesh->Box();
    EXPECT_EQ(gold.Center, Vector3f(1.6f, 0.3f, 0)) << "the X axis is mirrored";

    const auto post = scene->Find("post")->Get<SkinnedMeshRenderer>();
    ASSERT_EQ(post->Bones.size(), 4);
    EXPECT_EQ(post->Bones[1], scene->Find("foot/top"));
    EXPECT_EQ(post->Box().Max().Y, 2);
    // Moving this one bone to y = 3 lifts the top of the box from 2 to 4, without any step of an
    // application in between.
    scene->Find("foot/top")->SetLocalPosition({0, 3, 0});
    EXPECT_EQ(post->Box().Max().Y, 4) << "the box follows the bones even if nothing is drawn";

    ASSERT_EQ(model.Clips.size(), 1);
    EXPECT_EQ(model.Clips[0].Name, "bow");
    EXPECT_EQ(model.Clips[0].Length, 1);
    EXPECT_GT(model.Clips[0].Tracks[0].Values[1].Z, 0) << "rotations are mirrored too";
    EXPECT_TRUE(scene->Find("colliders/wall")->Get<MeshCollider>()->Surface());
    EXPECT_FALSE(scene->Find("colliders/wall")->Get<MeshRenderer>());
}

/// The library that reads the format doesn't check the offsets in the file.
TEST(Model, RejectsBrokenFiles) {
    const base::Bytes file = ReadSceneFile();
    const std::string text(base::AsText(file));
    // Both texts have the same length, since the file contains the sizes of its parts.
    const auto replace = [&](const std::string& original, const std::string& replacement) {
        // Only the first occurrence in a copy is changed. If there is none, the expectation names
        // the text, and std::string::replace then throws, so an outdated pattern can't go
        // unnoticed.
        std::string changed = text;
        const size_t position = changed.find(original);
        EXPECT_NE(position, text.npos) << original;
        changed.replace(position, original.size(), replacement);
        return base::ToBytes(base::AsBytes(changed));
    };
    // The second case is shorter than its header says. For the joints, "511" takes the room of
    // "5,6", so the list also loses an entry.
    const base::Bytes cases[] = {
        {},
        {file.begin(), file.end() - 100},
        replace(R"("count":24,"type":"VEC3","min")", R"("count":99,"type":"VEC3","min")"),
        replace(R"("count":24,"type":"VEC3","min")", R"("count":24,"type":"VEC2","min")"),
        replace(R"("POSITION":0)", R"("POSITION":9)"),     // fewer vertices than colours
        replace(R"("indices":4)", R"("indices":1)"),       // refers to missing vertices
        replace(R"("children":[6])", R"("children":[5])"), // a node inside itself
        replace(R"("joints":[5,6,)", R"("joints":[511,)"),
        replace(R"("sampler":0)", R"("sampler":7)"),
    };
    for (const base::Bytes& content : cases) EXPECT_THROW(Model::Read(content), base::FormatException);
}

TEST(Model, RejectsSmallFilesThatNeedMuchMemory) {
    const auto repeat = [](int count, const std::string& part) {
        std::string all;
        for (int i = 0; i < count; ++i) all += part;
        return all;
    };
    // These nested arrays take only 200 kB, but a parser that calls itself for each level could
    // run out of stack.
    const std::string deep =
        R"({"asset":{"version":"2.0"},"extras":)" + repeat(100'000, "[") + repeat(100'000, "]") + "}";
    // 2,000 primitives share 10,000 vertices. The file holds them once, as 120,000 bytes, but
    // separate copies would take 240 MB.
    const std::string shared = R"({"asset":{"version":"2.0"},"buffers":[{"byteLength":120000}],
        "bufferViews":[{"buffer":0,"byteLength":120000}],
        "accessors":[{"bufferView":0,"componentType":5126,"count":10000,"type":"VEC3"}],
        "scenes":[{"nodes":[0]}],"nodes":[{"mesh":0}],"meshes":[{"primitives":[)" +
                               repeat(1999, R"({"attributes":{"POSITION":0}},)") +
                               R"({"attributes":{"POSITION":0}}]}]})";
    // The number of bytes doesn't fit into 64 bits.
    const std::string huge = base::Replace(shared, "\"count\":10000", "\"count\":6148914691236517206");
    // The data is as long as byteLength promises, so that isn't why a file is refused. In huge,
    // 6148914691236517206 * 12 wraps round to 8 in 64 bits, which would seem to fit.
    for (const std::string& json : {deep, shared, huge})
        EXPECT_THROW(Model::Read(MakeModelFile(json, base::Bytes(120'000))), base::FormatException);
}
}
}
