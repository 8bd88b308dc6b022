/*
 * Turns a clip of a loaded model into movements addressed by node path, and works out their values
 * and the clip's length. The constructor finds each track's path through PathOf; At then
 * interpolates between the keys.
 */
#include "engine/animation/Clip.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(Clip::Value, Path, Member, Curve)
DESCRIBE(Clip::Event, Time, Operation, Text, Number)
DESCRIBE(Clip, Base<Asset>, Wrap, Values, Events, Named(m_length, "Length"))

/// Of a model with one node at the top, that node is the object itself.
static std::string PathOf(const Model& model, int32_t node) {
    // With a single top node "Hips" above "Spine" and "Head", the head's path is "Spine/Head" and
    // that of "Hips" is empty. With a second top node, the head's path is "Hips/Spine/Head".
    const bool hasOneTop = std::ranges::count(model.Nodes, -1, &Model::Node::Parent) == 1;
    std::string path;
    for (; node >= 0; node = model.Nodes[node].Parent)
        if (!hasOneTop || model.Nodes[node].Parent >= 0)
            path = model.Nodes[node].Name + (path.empty() ? "" : "/" + path);
    return path;
}

Clip::Clip(const Model& model, const Model::Clip& clip) : m_length(clip.Length) {
    SetName(clip.Name);
    for (const Model::Track& track : clip.Tracks)
        Movements.push_back({PathOf(model, track.Node), track.What, track.Times, track.Values});
}

Quaternion Clip::Movement::At(float time) const {
    // Finds the first key after `time`, so the two keys used below differ in time and the division
    // never meets 0. Needs ascending times and at least one key.
    const size_t next = size_t(std::ranges::upper_bound(Times, time) - Times.begin());
    if (next == 0) return Values.front();
    if (next == Times.size()) return Values.back();
    const Quaternion from = Values[next - 1], to = Values[next];
    const float t = (time - Times[next - 1]) / (Times[next] - Times[next - 1]);
    const bool isTurn = What == Model::Track::Change::Rotation;
    // A quaternion and its negative are the same rotation; flipping one makes the turn take the
    // shorter way.
    const Quaternion nearest = isTurn && Quaternion::Dot(from, to) < 0 ? -to : to;
    const Quaternion between = from * (1 - t) + nearest * t; // keys are so close that the way between hardly matters
    return isTurn ? Quaternion::Normalize(between) : between;
}

float Clip::Length() const {
    if (m_length) return *m_length;
    float length = 0;
    for (const Movement& movement : Movements) length = std::max(length, movement.Times.back());
    for (const Value& value : Values) length = std::max(length, value.Curve.Duration());
    return length;
}

void Clip::SetCurve(std::string path, std::string member, Curve curve) {
    Values.Add({std::move(path), std::move(member), std::move(curve)});
}

}
