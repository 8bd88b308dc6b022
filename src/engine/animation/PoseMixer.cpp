/*
 * Adds up the weighted values of several clips and writes their means to the objects below a root.
 * Add looks up the objects of a clip once and remembers their indices until the tree changes;
 * Apply writes the sums and clears them, so each round of Add calls starts from nothing. Movements
 * are written before named numbers, so a number such as "position.x" has the last word over a
 * movement of the same object. Names are resolved to object properties or component members only
 * when they are written.
 */
#include "engine/animation/PoseMixer.h"

#include "base/RecordType.h"

namespace engine {

using Change = Model::Track::Change;

// ---- Numbers by name

namespace {
/// In a record, through the records in it.
bool SetIn(base::AnyRecord record, std::string_view path, float number) {
    // Without a dot this is the whole length, so the path is the member's own name. Otherwise the
    // first part must be a record, and the rest is looked up in it.
    const size_t dot = std::min(path.find('.'), path.size());
    const base::Member* member = record.Type.FindMember(path.substr(0, dot));
    if (!member) return false;
    bool isSet = false;
    member->Set(const_cast<void*>(record.Object), [&](void* value) {
        if (dot < path.size())
            isSet = member->Type->Kind == base::ValueKind::Record &&
                    SetIn(member->Type->Record(value), path.substr(dot + 1), number);
        else
            isSet = base::UseNumber(member->Type->Kind, value, [&]<class T>(T& target) {
                // A plain conversion would make a bool true for any number but 0. A switch blended
                // to 0.3 is off here, one at 0.5 is on.
                target = std::same_as<T, bool> ? T(number >= 0.5f) : T(number);
            });
    });
    return isSet;
}

template <class V> V With(V vector, char part, float number) {
    float& target = part == 'x' ? vector.X : part == 'y' ? vector.Y : vector.Z;
    target = number;
    return vector;
}

// The name must end in a dot and one letter, which the caller checks: "position.x" splits into
// "position" and 'x'. The other parts are read from the object and written back unchanged.
bool SetPlace(SceneObject& object, std::string_view name, float number) {
    const char part = name.back();
    const std::string_view what = name.substr(0, name.size() - 2);
    if (what == "position" || what == "m_LocalPosition") {
        object.SetLocalPosition(With(object.LocalPosition(), part, number));
    } else if (what == "scale" || what == "m_LocalScale") {
        object.SetLocalScale(With(object.LocalScale(), part, number));
    } else if (what == "rotation") {
        object.SetLocalEulerAngles(With(object.LocalEulerAngles(), part, number));
    } else if (what == "m_LocalRotation") {
        // The four parts come as separate numbers, so each call changes one and keeps the other
        // three as the object has them.
        Quaternion rotation = object.LocalRotation();
        (part == 'w' ? rotation.W : part == 'x' ? rotation.X : part == 'y' ? rotation.Y : rotation.Z) = number;
        object.SetLocalRotation(rotation);
    } else {
        return false;
    }
    return true;
}
}

bool SetNumber(SceneObject& object, std::string_view member, float number) {
    if (member == "active") return object.SetActive(number >= 0.5f), true;
    // A failure here isn't final: a component's member may have a name of one letter too, and is
    // looked for below.
    if (member.size() > 2 && member[member.size() - 2] == '.' && SetPlace(object, member, number)) return true;
    const size_t dot = member.find('.');
    if (dot == member.npos) return false;
    for (const auto& component : object.Components()) {
        const base::AnyRecord record = component->AsRecord();
        // The first component of that class decides. If it lacks the member, others of the same
        // class aren't tried.
        if (record.Type.SimpleName() != member.substr(0, dot)) continue;
        if (member.substr(dot + 1) == "enabled") return component->SetOn(number >= 0.5f), true;
        return SetIn(record, member.substr(dot + 1), number);
    }
    return false;
}

// ---- Mixing

const PoseMixer::Binding& PoseMixer::BindingOf(const Clip& clip) {
    // Joints and numbers are cleared along with the bindings, because these hold indices into
    // them. Objects that were added or moved are found again when their clip is next used.
    if (m_treeVersion != m_root.TreeVersion()) {
        m_treeVersion = m_root.TreeVersion();
        m_bindings.clear();
        m_joints.clear();
        m_numbers.clear();
    }
    const auto [place, isNew] = m_bindings.try_emplace(&clip);
    Binding& binding = place->second;
    // Clips are told apart by address, and their movements and values are read only on first use.
    // A clip that gains some later has to be forgotten first, or the indices no longer match.
    if (!isNew) return binding;
    for (const Clip::Movement& movement : clip.Movements) binding.Joints.push_back(FindJoint(movement.Path));
    for (const Clip::Value& value : clip.Values) binding.Numbers.push_back(FindNumber(value.Path, value.Member));
    return binding;
}

/// A model may stand deeper in its template than in its own file: then its name tells.
static Handle<SceneObject> FindPart(SceneObject& root, const std::string& path) {
    if (path.empty()) return root;
    const Handle<SceneObject> found = root.Find(path);
    // For "Body/Arm/Hand" this looks for "Hand" at any depth. A path without a slash is searched
    // for whole, since rfind gives npos and adding 1 makes it 0.
    return found ? found : root.FindBelow(path.substr(path.rfind('/') + 1));
}

int32_t PoseMixer::FindJoint(const std::string& path) {
    const Handle<SceneObject> object = FindPart(m_root, path);
    if (!object) return -1;
    // The search goes by object, not by path, so clips that reach it by different paths still
    // blend in one joint.
    const auto known = std::ranges::find(m_joints, object, &Joint::Object);
    if (known == m_joints.end()) return m_joints.push_back({object}), int32_t(m_joints.size()) - 1;
    return int32_t(known - m_joints.begin());
}

int32_t PoseMixer::FindNumber(const std::string& path, const std::string& member) {
    const Handle<SceneObject> object = FindPart(m_root, path);
    if (!object) return -1;
    // Two spellings of one place, such as "scale.x" and "m_LocalScale.x", are separate numbers:
    // they don't blend, and the one bound later is written last.
    for (size_t i = 0; i < m_numbers.size(); ++i)
        if (m_numbers[i].Object == object && m_numbers[i].Member == member) return int32_t(i);
    m_numbers.push_back({object, member});
    return int32_t(m_numbers.size()) - 1;
}

void PoseMixer::Add(const Clip& clip, float time, float weight) {
    // Keeps the weights positive, so that a weight above 0 in Apply means that something was
    // added.
    if (weight <= 0) return;
    const Binding& binding = BindingOf(clip);
    for (size_t i = 0; i < clip.Movements.size(); ++i) {
        if (binding.Joints[i] < 0) continue;
        const Clip::Movement& movement = clip.Movements[i];
        Joint& joint = m_joints[binding.Joints[i]];
        Quaternion& sum = joint.Sums[size_t(movement.What)];
        const Quaternion value = movement.At(time);
        // A rotation and its negative are the same, but would cancel each other out in the sum.
        const bool isOpposite = movement.What == Change::Rotation && Quaternion::Dot(sum, value) < 0;
        sum = sum + value * (isOpposite ? -weight : weight);
        joint.Weights[size_t(movement.What)] += weight;
    }
    for (size_t i = 0; i < clip.Values.size(); ++i) {
        if (binding.Numbers[i] < 0) continue;
        Number& number = m_numbers[binding.Numbers[i]];
        number.Sum += clip.Values[i].Curve.Evaluate(time) * weight;
        number.Weight += weight;
    }
}

void PoseMixer::Apply() {
    for (Joint& joint : m_joints) {
        // Cleared even if the object has gone, and before anything is set.
        const auto sums = std::exchange(joint.Sums, {});
        const auto weights = std::exchange(joint.Weights, {});
        if (!joint.Object) continue;
        // Divides by the weight, so call it only after checking that this is above 0.
        const auto mean = [&](Change change) { return sums[size_t(change)].XYZ() * (1 / weights[size_t(change)]); };
        if (weights[size_t(Change::Position)] > 0) joint.Object->SetLocalPosition(mean(Change::Position));
        if (weights[size_t(Change::Scale)] > 0) joint.Object->SetLocalScale(mean(Change::Scale));
        // Normalizing makes dividing by the weight needless, but a sum of length 0 has no
        // direction to keep.
        if (weights[size_t(Change::Rotation)] > 0 && sums[size_t(Change::Rotation)].Length() > 0)
            joint.Object->SetLocalRotation(Quaternion::Normalize(sums[size_t(Change::Rotation)]));
    }
    // Switching objects on and off changes the tree, and runs callbacks that may add to this mixer.
    std::vector<Number> changed;
    // In these copies, Sum already holds the mean: 1 with weight 0.25 and 0 with weight 0.75 give
    // 0.25.
    for (Number& number : m_numbers)
        if (const float weight = std::exchange(number.Weight, 0.f); weight > 0)
            changed.push_back({number.Object, number.Member, std::exchange(number.Sum, 0.f) / weight});
    // The object is checked here, after the earlier writes, since one of their callbacks may have
    // destroyed it. Names that fit nothing are passed over silently.
    for (const Number& number : changed)
        if (number.Object) SetNumber(*number.Object, number.Member, number.Sum);
}

}
