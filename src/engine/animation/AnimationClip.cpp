#include "engine/animation/AnimationClip.h"

#include "base/Describe.h"

namespace engine {

DESCRIBE(AnimationClip::FieldCurve, Path, Class, Field, Curve)
DESCRIBE(AnimationClip::Event, Time, Operation, Argument)
DESCRIBE(AnimationClip, Base<Asset>, Length, Wrap, Curves, Events)

AnimationClip::AnimationClip(const Model& model, const Model::Clip& clip)
    : Length(clip.Length), Wrap(clip.IsLoop ? WrapMode::Loop : WrapMode::Once) {
    SetName(clip.Name);
    for (const Model::Track& track : clip.Tracks) m_bones.push_back({model.Nodes[track.Node].Name, track});
}

}
