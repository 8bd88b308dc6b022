/// Takes pictures of the village scene, without its screens and without an account:
///
///     tools/pictures place 5                  all buildings at that level, as players see them after the login
///     tools/pictures place great_hall_interior
///     tools/pictures place -                  without buildings
///     tools/pictures place Witch              a hero, as on the hero screens
///     tools/pictures place 5 -20,6,-4,0,3,7   from one point towards another; a 7th number sets the field of view
#include "base/Text.h"
#include "base/Thread.h"
#include "client/presentation/village/CameraVillageCharacter.h"
#include "engine/Offscreen.h"
#include "engine/animation/Animation.h"
#include "engine/device/Folders.h"
#include "engine/render/Camera.h"
#include "engine/render/Drawing.h"
#include "engine/render/DrawingTest.h"
#include "engine/render/PostProcessing.h"
#include "engine/render/Quality.h"
#include "engine/resources/Archive.h"
#include "engine/resources/Resources.h"
#include "engine/resources/Scenes.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"

#include <iostream>

#include <epoxy/gl.h>

using namespace engine;

namespace {

// Each name serves twice: "land/point_" + name finds where the building stands in the scene, and
// name + "_gen_" + level selects its template. A new entry therefore needs both.
constexpr std::array Buildings{"great_hall", "smithy", "shrine",    "drakkar",  "knorr",
                               "shipyard",   "ting",   "videzevud", "clan_hall"};

/// Counts the draw calls for meshes.
int s_calls = 0;
// Holds the function that CountDrawCall forwards to. Write sets it before any call can arrive
// there.
PFNGLDRAWELEMENTSINSTANCEDPROC s_draw;
// Takes the place of the OpenGL function, so its signature and calling convention must stay the
// same. A call counts once, however many instances it draws.
void GLAPIENTRY CountDrawCall(GLenum mode, GLsizei count, GLenum type, const void* indices, GLsizei instances) {
    ++s_calls;
    s_draw(mode, count, type, indices, instances);
}

// Handles the arguments in order on one loaded scene. The camera, buildings, interior and heroes
// stay as they are until a later argument replaces them, so "5 -20,6,-4,0,3,7" first takes level 5
// from the default view and then the same buildings from the given point.
class PlacePictures {
public:
    PlacePictures() {
        m_log.Add(IEngineLog::EventMessageReceived, [](const std::string& message, const std::string&, LogType type) {
            if (type != LogType::Log) std::cerr << message << std::endl;
        });
        m_archive = Archive::Open(Folders::StreamingAssets() / "scenes/player_village_optimized");
        const auto scene = Scenes::LoadAsync("player_village_optimized");
        // Loading goes on while frames run, so each round steps the engine once and then sleeps
        // briefly to give other threads time.
        while (!scene->IsDone()) {
            Wait(0.04f);
            base::Thread::Sleep(std::chrono::milliseconds(2));
        }
        Quality::Current().Samples = 4;
        Quality::Current().ShadowCascades = 4;
        m_camera = Scene::Create("eye").Add<Camera>();
        m_camera->GetObject().Add<PostProcessing>();
        // The default view, which holds until coordinates or a template with a "camera" object
        // move the camera.
        SetCamera({0, 21, -43}, {0, 3.4f, 4}, 42);
    }

    void HandleArgument(const std::string& argument) {
        // Six numbers have five commas. This check must come first, because 5,6,-4,0,3,7 also
        // starts with a digit and would otherwise show the buildings of level 5.
        if (std::ranges::count(argument, ',') >= 5) {
            std::vector<float> n;
            for (const auto part : base::Split(argument, ",")) n.push_back(std::stof(std::string(part)));
            SetCamera({n[0], n[1], n[2]}, {n[3], n[4], n[5]}, n.size() > 6 ? n[6] : 42);
            // m_name still names the last subject, so after "5" the picture for -20,6,-4,0,3,7
            // becomes place_5_-20_6_-4_0_3_7.png.
            return Write(m_name + "_" + argument);
        }
        m_name = argument;
        if (std::isdigit(argument[0])) {
            ShowBuildings(std::stoi(argument));
        } else if (const auto hero = base::TryParseEnum<CharacterType>(argument)) {
            // The hero camera is created for the first hero only; later heroes are placed in the
            // same one.
            if (!m_heroes)
                m_heroes = Instantiate(*Resources::Load<SceneObject>("templates/cameras/camera_village_character"))
                               .Get<CameraVillageCharacter>();
            m_heroes->PlaceCharacter(*hero, PanelSide::Right);
        } else if (argument != "-") {
            // The previous interior goes first, so that two of them never share a picture.
            DestroyNow(m_interior);
            m_interior = AddObject("interior/" + argument);
        }
        Write(argument);
    }

private:
    void SetCamera(Vector3f eye, Vector3f target, float angle) {
        m_camera->FieldOfView = angle;
        // The position comes before LookAt, since the direction to the target depends on where the
        // camera stands.
        m_camera->GetObject().SetPosition(eye);
        m_camera->GetObject().LookAt(target);
    }
    void Clear() {
        for (const auto& object : m_objects) DestroyNow(object);
        m_objects.clear();
    }
    void ShowBuildings(int level) {
        Clear();
        // The elements are C strings. Converting them to std::string is what lets + join them with
        // the literals below.
        for (const std::string name : Buildings) {
            const auto point = Scene::Find("land/point_" + name);
            // A missing point costs only this building; the others still appear.
            if (!point) {
                std::cerr << "no point for " << name << '\n';
                continue;
            }
            // Template names have at least two digits: level 5 gives "smithy_gen_05", level 12
            // "smithy_gen_12".
            const std::string number = (level < 10 ? "0" : "") + std::to_string(level);
            m_objects.emplace_back(AddObject("exterior/" + name + "_gen_" + number,
                                             {.Position = point->Position(), .Rotation = point->Rotation()}));
        }
    }
    SceneObject& AddObject(const std::string& name, const Placement& placement = {}) {
        const auto source = Resources::Load<SceneObject>("templates/objects/player_village/" + name);
        SceneObject& object = Instantiate(*source, placement);
        // A template can bring its own viewpoint. Only position and rotation are taken over, so
        // the field of view stays as last set.
        if (const auto start = object.Find("camera")) {
            m_camera->GetObject().SetPosition(start->Position());
            m_camera->GetObject().SetRotation(start->Rotation());
        }
        const std::map<std::string, std::string> people{
            {"skald", "skald"},   {"hevding", "hevding"},  {"shaman", "shaman"},    {"smith_1", "smith"},
            {"smith_2", "smith"}, {"hero_1", "swordsman"}, {"hero_2", "brynhildr"}, {"hero_3", "berserk"},
            {"hero_4", "witch"},  {"hero_5", "gunnar"},    {"0", "strider"},        {"1", "rurik"},
            {"2", "axefighter"},  {"3", "ingvarr"},        {"4", "spearman"}};
        // A slot may be under "room" or directly under the object, so both paths are tried. Slots
        // that the template lacks are skipped, which lets exteriors and interiors share this
        // method.
        for (const auto& [slot, character] : people)
            for (const std::string path : {"room/slot_" + slot, "slot_" + slot})
                if (const auto parent = object.Find(path)) AddPerson(character, *parent);
        return object;
    }
    static void AddPerson(const std::string& character, SceneObject& parent) {
        SceneObject& person =
            Instantiate(*Resources::Load<SceneObject>("templates/characters/village/" + character), {.Parent = parent});
        const auto animation = person.Get<Animation>();
        // Needs a template with an Animation that has at least one clip; the first one is played.
        animation->Play(animation->Clips[0]->Name());
    }
    void Wait(float seconds) {
        // Rounds up to whole steps of 0.04 seconds, so Wait(0.04f) runs exactly one and
        // Wait(0.05f) runs two.
        for (; seconds > 0; seconds -= 0.04f) m_view.App->Step(0.04);
    }
    void Write(std::string name) {
        // Gives new objects and animations about ten frames before the picture. It also matters
        // for the count: libepoxy replaces its pointer when a function is first called, which
        // would remove the counter if that happened later.
        Wait(0.4f);
        // Code that uses libepoxy calls OpenGL through such global pointers, so this redirects
        // calls from the whole engine. Other draw functions aren't counted.
        s_draw = std::exchange(epoxy_glDrawElementsInstanced, &CountDrawCall);
        s_calls = 0;
        // Exactly one step, so that the count belongs to a single frame.
        Wait(0.04f);
        std::cerr << name << ": " << s_calls << " draw calls\n";
        // Without this, the next Write would store CountDrawCall in s_draw, and the function would
        // call itself endlessly.
        epoxy_glDrawElementsInstanced = s_draw;
        std::ranges::replace(name, ',', '_');
        DrawingTest::SavePicture(Drawing::Current().ReadScreen(), "build/pictures/place_" + name + ".png");
    }

    BX::Core::Subscriptions m_log;
    // Exists before the constructor's body runs, which already steps its App. Its size is that of
    // the pictures.
    Offscreen m_view{{1280, 720}};
    base::Ref<Archive> m_archive;
    Handle<Camera> m_camera;
    std::vector<Handle<SceneObject>> m_objects;
    Handle<SceneObject> m_interior;
    Handle<CameraVillageCharacter> m_heroes;
    // The last argument that wasn't a list of coordinates.
    std::string m_name;
};

}

int main(int count, char** arguments) {
    PlacePictures pictures;
    for (int i = 1; i < count; ++i) pictures.HandleArgument(arguments[i]);
    // This doesn't flush streams either, but std::cerr is unbuffered, so the messages are already
    // out.
    std::_Exit(0); // without shutting down the scene
}
