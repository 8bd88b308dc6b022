#include "battles/LoadedArena.h"
#include "engine/physics/CapsuleMover.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"

namespace {

using engine::CapsuleMover;
using ZR_Core::World::ArenaPoint;

/// A hero's body, which is pushed about as in the long frames of a slow machine.
struct WallsTest : LoadedArena {
    static CapsuleMover& AddBody() {
        engine::SceneObject& object = engine::Scene::Create("hero");
        object.SetLayer(engine::Layers::Number("ControllerCharacter"));
        auto& body = object.Add<CapsuleMover>();
        body.SetCenter({0, 0.9f, 0});
        body.SetRadius(0.35f);
        body.SetHeight(1.8f);
        body.StepHeight = 0.4f;
        body.SlopeLimit = 50;
        return body;
    }
    static bool IsLeft(ArenaPoint from, ArenaPoint to, ArenaPoint point) {
        return (to.X - from.X) * (point.Z - from.Z) > (to.Z - from.Z) * (point.X - from.X);
    }
    bool IsWallBetween(ArenaPoint a, ArenaPoint b) const {
        for (const auto& wall : List.Walls)
            for (size_t i = 1; i < wall.Points.size(); ++i) {
                const ArenaPoint from = wall.Points[i - 1], to = wall.Points[i];
                if (IsLeft(from, to, a) != IsLeft(from, to, b) && IsLeft(a, b, from) != IsLeft(a, b, to)) return true;
            }
        return false;
    }
    /// Again and again the same way. He stays where he can have come on foot.
    void Push(CapsuleMover& body, ArenaPoint start, Vector3f by) const {
        engine::SceneObject& object = body.GetObject();
        object.SetPosition(List.OnGround(start));
        Vector3f before = object.Position();
        for (int i = 0; i < 16; ++i) {
            body.Move(by + Vector3f(0, -0.2f, 0));
            const Vector3f now = object.Position();
            const ArenaPoint at{now.X, now.Z};
            const char* const fault = IsWallBetween({before.X, before.Z}, at)                 ? "through a wall"
                                      : now.Y > std::max(before.Y, List.GroundHeight(at) + 1) ? "up something"
                                                                                              : nullptr;
            if (fault) {
                ADD_FAILURE() << "From " << List.OnGround(start).ToString() << " by " << by.ToString() << " to "
                              << now.ToString() << ", " << fault;
                return;
            }
            before = now;
        }
    }
};

/// A battle host may put him a little into what stands there.
TEST_F(WallsTest, HoldWhoeverIsPushedAgainstThem) {
    constexpr float Deep = 0.2f, Grid = 1.3f;
    float shift = 0, turn = 0;
    for (const ArenaType arena : Arenas) {
        SCOPED_TRACE(base::EnumText(arena));
        Load(arena);
        CapsuleMover& body = AddBody();
        shift += Grid / std::size(Arenas);
        turn += 45;
        for (float x = shift - 46; x < 46; x += Grid)
            for (float z = shift - 16; z < 42; z += Grid) {
                if (List.IsFree({x, z}, body.Radius()) || !List.IsFree({x, z}, body.Radius() - Deep)) continue;
                for (int way = 0; way < 4; ++way) {
                    const Quaternion direction = Quaternion::AngleAxis(turn + float(way) * 90, Vector3f::up);
                    Push(body, {x, z}, direction * Vector3f(0, 0, way % 2 ? 0.3f : 2));
                }
            }
    }
}

}
