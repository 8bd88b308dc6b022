/*
 * Times steps of the engine with many sprites, widgets or skinned figures, without a visible
 * window or sound, and sets Dear ImGui against the first two. Each of these benchmarks creates its
 * own OffscreenApp, builds its content and then calls App->Step in the timed loop. The ImGui
 * versions do so as well after drawing, so their time includes a step of a scene with nothing but
 * a camera. Two further benchmarks need no application: they compare text layout with shaping by
 * HarfBuzz.
 */
#include "FrameCosts.h"
#include "base/File.h"
#include "engine/app/Application.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/resources/Model.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/Rectangle.h"

#include <backends/imgui_impl_opengl3.h>
#include <benchmark/benchmark.h>
#include <hb.h>
#include <imgui.h>

// The main thread's part of rendering: a null driver replaces the graphics card.

namespace {

using namespace engine;

struct OffscreenApp {
    OffscreenApp() {
        // This and the choice of the driver must precede the Application, which picks up its video
        // driver when it starts.
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        FrameCosts::ChooseDriver();
        App.emplace(ApplicationOptions{.Speakers = Speakers::Kind::None});
        auto& camera = Scene::Create("camera").Add<Camera>();
        camera.IsOrthographic = true;
        camera.OrthographicSize = 3.6f;
        camera.Clear = CameraClear::Color;
        camera.GetObject().SetPosition({0, 0, -10});
    }
    /// The first frames create shader programs, atlases and glyphs.
    void WarmUp() {
        for (int i = 0; i < 3; ++i) App->Step(0.001);
    }
    // Optional so that the constructor's body can create it after its preparations; a plain member
    // would start before them.
    std::optional<Application> App;
};

/// The position of one of many objects.
Vector3f PositionOf(int i) {
    // Scatters objects without random numbers, so each run and the ImGui version get the same
    // places. X runs from -6 to 5.9, Y from -3.5 to 3.4 and Z from 0 to 0.96. Object 10, for
    // example, is at (1, 2.5, 0.1). As 7 and 120 have no common factor, X repeats only after 120
    // objects, and Y likewise after 70.
    return {float(i * 7 % 120) / 10 - 6, float(i * 13 % 70) / 10 - 3.5f, float(i % 97) / 100};
}

void Sprites(benchmark::State& state) {
    OffscreenApp offscreen;
    // Seven separate textures, used in turn, so that objects created one after another differ in
    // texture. Their alpha of 200 makes them translucent.
    std::vector<base::Ref<Sprite>> sprites;
    for (int i = 0; i < 7; ++i)
        sprites.push_back(base::Make<Sprite>(
            base::Make<Texture>(Picture{{64, 64}, std::vector<Picture::Pixel>(64 * 64, {255, 255, 255, 200}), {}})));
    std::vector<SceneObject*> objects;
    for (int i = 0; i < state.range(0); ++i) {
        SceneObject& object = *objects.emplace_back(&Scene::Create("sprite"));
        object.SetPosition(PositionOf(i));
        object.Add<SpriteRenderer>().Sprite = sprites[i % 7];
    }
    float angle = 0;
    offscreen.WarmUp();
    for (auto _ : state) {
        angle += 1;
        // Turns every sprite before every step, so that none can be drawn with its last transform.
        for (SceneObject* object : objects) object->SetLocalRotation(Quaternion::AngleAxis(angle, Vector3f::forward));
        offscreen.App->Step(0.001);
    }
}

void Sprites_vs_imgui(benchmark::State& state) {
    OffscreenApp offscreen;
    ImGui::CreateContext();
    // The OpenGL backend of ImGui needs a current context, so the application has to exist by now.
    ImGui_ImplOpenGL3_Init("#version 330 core");
    // Keeps ImGui from reading and writing its settings file.
    ImGui::GetIO().IniFilename = nullptr;
    float angle = 0;
    for (auto _ : state) {
        angle += 0.02f;
        // No platform backend is in use that would tell ImGui the size of the display.
        ImGui::GetIO().DisplaySize = {1280, 720};
        ImGui_ImplOpenGL3_NewFrame();
        ImGui::NewFrame();
        ImDrawList& list = *ImGui::GetBackgroundDrawList();
        for (int i = 0; i < state.range(0); ++i) {
            const Vector3f position = PositionOf(i);
            // A unit is 100 pixels, and the origin is the middle of 1280 x 720: the position (-6,
            // -3.5) becomes (40, 10).
            const float x = position.X * 100 + 640, y = position.Y * 100 + 360;
            // Half the diagonal of a turned square, 45 pixels long, which makes its sides about 64
            // pixels, like the sprites' textures. At angle 0, a is 45 and b is 0, so the corners
            // lie left, above, right and below the centre.
            const float a = std::cos(angle) * 45, b = std::sin(angle) * 45;
            list.AddImageQuad(ImGui::GetIO().Fonts->TexID, {x - a, y - b}, {x + b, y - a}, {x + a, y + b},
                              {x - b, y + a});
        }
        ImGui::Render();
        ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
        offscreen.App->Step(0.001);
    }
    // Has to happen while the application still exists, since it frees OpenGL objects. The
    // application ends when this function returns.
    ImGui_ImplOpenGL3_Shutdown();
    ImGui::DestroyContext();
}

/// Draws 300 widgets: 100 frames, icons and labels each. `range` labels change their text before each step.
void Widgets(benchmark::State& state) {
    OffscreenApp offscreen;
    SceneObject& canvas = Scene::Create("canvas");
    canvas.Add<Rectangle>();
    // Finds the camera that OffscreenApp has created.
    canvas.Add<Canvas>().Camera = *Scene::FindFirst<Camera>();
    const auto sprite = base::Make<Sprite>(
        base::Make<Texture>(Picture{{64, 64}, std::vector<Picture::Pixel>(64 * 64, {255, 255, 255, 200}), {}}));
    sprite->LowerBorder = sprite->UpperBorder = {12, 12};
    // Uses the same texture, but is a sprite of its own, as the borders set above are meant for
    // the frames alone.
    const auto icon = base::Make<Sprite>(sprite->Texture);
    std::vector<Label*> labels;
    for (int i = 0; i < 100; ++i) {
        SceneObject& frame = Scene::Create("frame", canvas);
        auto& area = frame.Add<Rectangle>();
        area.SetSize({120, 60});
        // Ten columns and ten rows with gaps of 5. The row relies on integer division: frame 23 is
        // in column 3 and row 2, at (-185, -170).
        area.SetAnchoredPosition({float(i % 10) * 125 - 560, float(i / 10) * 65 - 300});
        frame.Add<Image>().Sprite = sprite;
        SceneObject& picture = Scene::Create("icon", frame);
        picture.Add<Rectangle>().SetSize({40, 40});
        picture.Add<Image>().Sprite = icon;
        SceneObject& text = Scene::Create("label", frame);
        text.Add<Rectangle>().SetSize({100, 30});
        labels.push_back(&text.Add<Label>());
        labels.back()->SetText("12,450");
    }
    int number = 0;
    offscreen.WarmUp();
    for (auto _ : state) {
        ++number;
        // The range must not exceed the 100 labels. With 0, the picture stays the same and the
        // cost of an unchanged interface remains; with 20, a fifth of the labels get a new number
        // each time.
        for (int i = 0; i < state.range(0); ++i) labels[i]->SetText(std::to_string(number + i));
        offscreen.App->Step(0.001);
    }
}

void Widgets_vs_imgui(benchmark::State& state) {
    OffscreenApp offscreen;
    ImGui::CreateContext();
    ImGui_ImplOpenGL3_Init("#version 330 core");
    ImGui::GetIO().IniFilename = nullptr;
    int number = 0;
    offscreen.WarmUp();
    for (auto _ : state) {
        ++number;
        ImGui::GetIO().DisplaySize = {1280, 720};
        ImGui_ImplOpenGL3_NewFrame();
        ImGui::NewFrame();
        ImGui::SetNextWindowPos({0, 0});
        ImGui::SetNextWindowSize({1280, 720});
        ImGui::Begin("all", nullptr, ImGuiWindowFlags_NoDecoration);
        for (int i = 0; i < 100; ++i) {
            // The buttons have an empty label, from which ImGui would derive the same ID for each.
            // The index tells them apart.
            ImGui::PushID(i);
            ImGui::SetCursorPos({float(i % 10) * 125, float(i / 10) * 65});
            ImGui::Button("", {120, 60});
            // Centres the icon in its button: (120 - 40) / 2 = 40 and (60 - 40) / 2 = 10.
            ImGui::SetCursorPos({float(i % 10) * 125 + 40, float(i / 10) * 65 + 10});
            ImGui::Image(ImGui::GetIO().Fonts->TexID, {40, 40});
            ImGui::SetCursorPos({float(i % 10) * 125 + 10, float(i / 10) * 65 + 15});
            // The temporary string lives until the call has ended, so the pointer from c_str()
            // stays valid long enough.
            ImGui::TextUnformatted(i < state.range(0) ? std::to_string(number + i).c_str() : "12,450");
            ImGui::PopID();
        }
        ImGui::End();
        ImGui::Render();
        ImGui_ImplOpenGL3_RenderDrawData(ImGui::GetDrawData());
        offscreen.App->Step(0.001);
    }
    ImGui_ImplOpenGL3_Shutdown();
    ImGui::DestroyContext();
}

/// Draws posts in the same way as characters, with 23 bones and shadows.
void Figures(benchmark::State& state) {
    OffscreenApp offscreen;
    const auto figure = Model::Read(base::ReadFile("tests/engine/resources/models/scene.glb"))
                            .MakeTemplate([](const std::string& /*material*/) { return nullptr; });
    const auto post = figure->Find("post")->Get<SkinnedMeshRenderer>();
    // Repeats bone 1 to reach the number of bones. Bones and bind poses belong together by index,
    // so both must grow in step.
    while (post->Bones.size() < 23) {
        post->Bones.Add(post->Bones[1]);
        post->Mesh->BindPoses.push_back(post->Mesh->BindPoses[1]);
    }
    // Follows the edits of the mesh and precedes the instances, so that these start with all the
    // bones.
    post->Mesh->OnChanged();
    // Hides other parts of the model, so that their drawing isn't measured.
    for (const char* other : {"ground", "gold", "fire", "water"}) figure->Find(other)->SetActive(false);
    std::vector<SceneObject*> figures;
    for (int i = 0; i < state.range(0); ++i) figures.push_back(&Instantiate(*figure, {.Position = PositionOf(i)}));
    offscreen.WarmUp();
    for (auto _ : state) {
        for (SceneObject* object : figures) object->Turn({0, 1, 0});
        offscreen.App->Step(0.001);
    }
}

// ---- Texts

constexpr const char* Labels[] = {"To battle", "12,450", "Воин победил", "Upgrade the great hall", "10:45"};

base::Bytes FontFile() { return base::ReadFile("content/resources/fonts/AlegreyaSans-Medium.ttf"); }

void LabelLayout(benchmark::State& state) {
    // The font is loaded once, before the loop, so that only the layout is timed.
    const TextStyle style{.Font = base::Make<Font>(FontFile())};
    for (auto _ : state)
        for (int i = 0; i < state.range(0); ++i)
            benchmark::DoNotOptimize(TextLayout(Labels[i % 5], style, {200, 0}).Size());
}

void LabelLayout_vs_harfbuzz(benchmark::State& state) {
    const base::Bytes file = FontFile();
    // In read-only mode HarfBuzz refers to these bytes instead of copying them, so the file must
    // outlive the blob.
    hb_blob_t* blob = hb_blob_create(reinterpret_cast<const char*>(file.data()), unsigned(file.size()),
                                     HB_MEMORY_MODE_READONLY, nullptr, nullptr);
    hb_face_t* face = hb_face_create(blob, 0);
    hb_font_t* font = hb_font_create(face);
    hb_buffer_t* buffer = hb_buffer_create();
    for (auto _ : state) {
        for (int i = 0; i < state.range(0); ++i) {
            hb_buffer_clear_contents(buffer);
            hb_buffer_add_utf8(buffer, Labels[i % 5], -1, 0, -1);
            // Clearing the buffer also resets script and direction, which shaping needs. They are
            // guessed anew for each text, since the labels mix Latin and Cyrillic.
            hb_buffer_guess_segment_properties(buffer);
            // Shaping alone is the baseline, whereas LabelLayout also asks for the size of the
            // finished layout.
            hb_shape(font, buffer, nullptr, 0);
        }
    }
    hb_buffer_destroy(buffer);
    hb_font_destroy(font);
    hb_face_destroy(face);
    hb_blob_destroy(blob);
}

BENCHMARK(Widgets)->Arg(0)->Arg(20);
BENCHMARK(Widgets_vs_imgui)->Arg(0)->Arg(20);
BENCHMARK(Sprites)->Arg(5000);
BENCHMARK(Sprites_vs_imgui)->Arg(5000);
BENCHMARK(Figures)->Arg(40);
BENCHMARK(LabelLayout)->Arg(100);
BENCHMARK(LabelLayout_vs_harfbuzz)->Arg(100);

}
