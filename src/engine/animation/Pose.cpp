/*
 * Blends clips as weighted sums, kept for each property of an object and each field. Bind is
 * needed once for each clip and gives the indices that Add and Overlay use. A frame runs from
 * Begin through Add, Overlay and BlendKept to Apply, which divides each sum by its weight and
 * writes the result. Shown and Kept outlive the frame, so that an earlier pose can be blended into
 * later ones.
 */
#include "engine/animation/Pose.h"

#include "base/RecordType.h"
#include "logging/Debug.h"

namespace engine {

namespace {
// The track needs at least one key, and a value for each time. Before the first and after the last
// key, the nearest value holds.
Quaternion ValueAt(const BoneTrack& track, float time) {
    const auto next = std::ranges::upper_bound(track.Times, time) - track.Times.begin();
    if (next == 0) return track.Values.front();
    if (size_t(next) == track.Times.size()) return track.Values.back();
    const Quaternion from = track.Values[next - 1], to = track.Values[next];
    const float t = (time - track.Times[next - 1]) / (track.Times[next] - track.Times[next - 1]);
    // Keys are so close together that linear interpolation works for rotations too, in the shorter direction.
    const float weight = track.Property == BoneTrack::Channel::Rotation && Quaternion::Dot(from, to) < 0 ? -t : t;
    return from * (1 - t) + to * weight;
}

/// Sets a numeric field by its name, such as "Color.Opacity". Returns false if there is none.
bool SetNumber(const base::RecordType& type, void* record, std::string_view name, float number) {
    const size_t dot = name.find('.');
    const auto member = std::ranges::find(type.Members(), name.substr(0, dot), &base::Member::JsonName);
    if (member == type.Members().end()) return false;
    bool isSet = false;
    member->Set(record, [&](void* value) {
        if (dot != name.npos && member->Type->Kind == base::ValueKind::Record) {
            const base::AnyRecord part = member->Type->Record(value);
            isSet = SetNumber(part.Type, value, name.substr(dot + 1), number);
        } else {
            isSet = base::UseNumber(member->Type->Kind, value, [&]<class T>(T& to) { to = T(number); });
        }
    });
    return isSet;
}
}

// ---- Binding tracks to objects

Pose::TrackTargets Pose::Bind(const SceneObject& top, const AnimationClip& clip) {
    // The order is a contract with Add, which walks bones and curves with one running index, and
    // with Overlay, which uses the bone's own index. A clip whose tracks change must be bound
    // again.
    TrackTargets targets;
    targets.reserve(clip.Bones().size() + clip.Curves.size());
    for (const BoneTrack& track : clip.Bones()) targets.push_back(BindBone(top, track));
    for (const AnimationClip::FieldCurve& curve : clip.Curves) targets.push_back(BindField(top, curve));
    return targets;
}

int32_t Pose::BindBone(const SceneObject& top, const BoneTrack& track) {
    const Handle<SceneObject> object = top.FindInChildren(track.Bone);
    if (!object) return -1;
    // Clips that move the same property of an object share one entry, which is what lets their
    // values blend. Entries are only ever appended, so indices given out earlier stay valid.
    const auto existing = std::ranges::find_if(
        m_bones, [&](const Bone& bone) { return bone.Object == object && bone.Property == track.Property; });
    if (existing == m_bones.end())
        return m_bones.push_back({object, track.Property, {}, 0}), int32_t(m_bones.size()) - 1;
    return int32_t(existing - m_bones.begin());
}

int32_t Pose::BindField(const SceneObject& top, const AnimationClip::FieldCurve& curve) {
    const Handle<SceneObject> object =
        curve.Path.empty() ? Handle<SceneObject>(const_cast<SceneObject&>(top)) : top.Find(curve.Path);
    Handle<Object> owner = object;
    if (object && !curve.Class.empty()) {
        // A class name that isn't registered gives no type, so no component matches and the curve
        // gets -1. Without a class, the field belongs to the object itself.
        const base::RecordType* type = base::RecordType::Find(curve.Class);
        const auto found = std::ranges::find_if(object->Components(), [&](const base::Ref<Component>& component) {
            return type && component->AsRecord().Type.Is(*type);
        });
        owner = found == object->Components().end() ? nullptr : Handle<Object>(**found);
    }
    if (!owner) return -1;
    const auto existing = std::ranges::find_if(
        m_fields, [&](const Field& field) { return field.Owner == owner && field.Name == curve.Field; });
    if (existing == m_fields.end()) return m_fields.push_back({owner, curve.Field, 0, 0}), int32_t(m_fields.size()) - 1;
    return int32_t(existing - m_fields.begin());
}

// ---- Update

void Pose::Begin() {
    // Bindings, Shown and Kept stay. Without this reset, the sums of the last frame would count
    // again, as Apply doesn't clear them.
    for (Bone& bone : m_bones) bone.Sum = {}, bone.Weight = 0;
    for (Field& field : m_fields) field.Sum = field.Weight = 0;
}

void Pose::Bone::Add(Quaternion value, float weight) {
    // A quaternion and its negative are the same rotation, but added up they cancel out. The value
    // is turned to the side of the sum first.
    const bool isOpposite = Property == BoneTrack::Channel::Rotation && Quaternion::Dot(Sum, value) < 0;
    Sum = Sum + value * (isOpposite ? -weight : weight);
    // Position 2 with weight 1 and position 6 with weight 3 give a sum of 20 and a weight of 4,
    // which Apply turns into 5.
    Weight += weight;
}

void Pose::Add(const AnimationClip& clip, const TrackTargets& targets, float time, float weight) {
    size_t index = 0;
    for (const BoneTrack& track : clip.Bones()) {
        const int32_t number = targets[index++];
        if (number < 0) continue;
        m_bones[number].Add(ValueAt(track, time), weight);
    }
    for (const AnimationClip::FieldCurve& curve : clip.Curves) {
        const int32_t number = targets[index++];
        if (number < 0) continue;
        m_fields[number].Sum += curve.Curve.At(time) * weight;
        m_fields[number].Weight += weight;
    }
}

void Pose::Overlay(const AnimationClip& clip, const TrackTargets& targets, float time, float fraction) {
    for (size_t i = 0; i < clip.Bones().size(); i++) {
        if (targets[i] < 0) continue;
        Bone& bone = m_bones[targets[i]];
        // The total weight stays the same: with weight 2 and fraction 0.25, the old part shrinks
        // to 1.5 and this clip adds 0.5. A bone that nothing was added to has weight 0 and stays
        // untouched, so Overlay comes after Add. Curves of the clip aren't overlaid.
        const float overlayWeight = bone.Weight * fraction;
        bone.Sum = bone.Sum * (1 - fraction);
        bone.Weight -= overlayWeight;
        bone.Add(ValueAt(clip.Bones()[i], time), overlayWeight);
    }
}

void Pose::Keep() {
    // Takes what Apply wrote last, not the sums being built, so it can be called at any point
    // before the next Apply.
    for (Bone& bone : m_bones) bone.Kept = bone.Shown;
    for (Field& field : m_fields) field.Kept = field.Shown;
}

void Pose::BlendKept(float fraction) {
    for (Bone& bone : m_bones) {
        if (bone.Weight <= 0) continue;
        const bool isOpposite =
            bone.Property == BoneTrack::Channel::Rotation && Quaternion::Dot(bone.Sum, bone.Kept) < 0;
        // The sum still carries its weight, so the kept value is multiplied by it too. With sum 8,
        // weight 2, kept value 10 and fraction 0.5, the sum becomes 14, and Apply shows 7, halfway
        // between 4 and 10.
        bone.Sum =
            bone.Sum * (1 - fraction) + bone.Kept * (isOpposite ? -fraction * bone.Weight : fraction * bone.Weight);
    }
    for (Field& field : m_fields) field.Sum += (field.Kept * field.Weight - field.Sum) * fraction;
}

void Pose::Apply() {
    for (Bone& bone : m_bones) {
        // Entries without weight keep what the object has, and objects may have gone since they
        // were bound.
        if (bone.Weight <= 0 || !bone.Object) continue;
        bone.Shown = bone.Sum * (1 / bone.Weight);
        switch (bone.Property) {
        case BoneTrack::Channel::Position: bone.Object->SetLocalPosition(bone.Shown.XYZ()); break;
        case BoneTrack::Channel::Rotation: bone.Object->SetLocalRotation(bone.Shown); break;
        case BoneTrack::Channel::Scale: bone.Object->SetLocalScale(bone.Shown.XYZ()); break;
        }
    }
    for (Field& field : m_fields) {
        if (field.Weight <= 0 || !field.Owner) continue;
        const base::AnyRecord record = field.Owner->AsRecord();
        field.Shown = field.Sum / field.Weight;
        if (SetNumber(record.Type, const_cast<void*>(record.Object), field.Name, field.Shown)) continue;
        Debug::LogError("An animation clip changes the field \"" + field.Name + "\", which the class " +
                        record.Type.Name() + " doesn't have.");
        // The entry itself must stay, since the indices of other tracks count on its place.
        field.Owner = nullptr; // report it only once
    }
}

}
