#include "client/hud/health/HealthChangePlate.h"

#include "base/Describe.h"
#include "client/presentation/camera/CameraManager.h"
#include "engine/routine/Time.h"

DESCRIBE(HealthChangePlate, Base<UIBehaviourBase>, m_healthLabel, m_lossLabel, m_lifeTime, m_timeOnHide, m_animation)

void HealthChangePlate::OnInit() { m_currentlifeTime = m_lifeTime; }

void HealthChangePlate::OnDeInit() { GetObject().SetParent(nullptr); } // it is reused for other characters

/// The plate is small and close to the camera, so that nothing hides it. It looks about as large as if it was above the
/// character, but never larger than at the usual distance: otherwise it would cover the screen.
static void PlacePlate(const engine::SceneObject& eye, engine::SceneObject& plate) {
    constexpr float PlateDistance = 1, UsualDistance = 5; // from the camera, in metres
    constexpr float Scale = 1.25f;                        // compared to a plate above the character
    plate.SetRotation(Quaternion::LookRotation(-eye.Forward()));
    if (!plate.Parent()) return;
    const Vector3f offset = plate.Parent()->Position() - eye.Position();
    const float fraction = PlateDistance / std::max(offset.magnitude(), PlateDistance);
    plate.SetPosition(eye.Position() + offset * fraction);
    plate.SetLocalScale(Vector3f(1, 1, 1) * (PlateDistance / std::max(offset.magnitude(), UsualDistance) * Scale));
}

/// Called after the character and the camera have moved. The plate is so close to the camera that outdated positions
/// could make it appear at another character.
void HealthChangePlate::OnLate() {
    const auto cameras = CameraManager::Instance();
    if (const auto camera = cameras ? cameras->WatchingCamera() : nullptr) PlacePlate(camera->GetObject(), GetObject());
}

void HealthChangePlate::SetMessage(std::string text, const CharacterRenderer& target, int32_t animation,
                                   std::optional<engine::Color> color) {
    m_isLoss = text.starts_with('-');
    engine::TextMesh& label = ShownLabel();
    for (const auto& each : {m_healthLabel, m_lossLabel})
        if (each) each->SetOn(each.Get() == &label);
    label.SetText(std::move(text));
    engine::TextStyle style = label.Style();
    style.Color = color.value_or(style.Color);
    style.Color.Opacity = 1; // the previous text has faded out
    label.SetStyle(std::move(style));
    GetObject().SetParent(target.TagFlag, engine::Keep::LocalTransform); // above the character
    if (!m_animation) return;
    m_animation->Rewind();
    m_animation->Play("health_plate_" + base::ToText(animation));
}

void HealthChangePlate::Tick() {
    if (!CameraManager::Instance()->WatchingCamera()) return;
    m_currentlifeTime -= engine::Time::FrameTime();
    if (m_currentlifeTime <= 0) return RemoveBehaviour(/*immediate*/ false);
    if (m_currentlifeTime > m_timeOnHide) return;
    engine::TextStyle style = ShownLabel().Style();
    style.Color.Opacity = std::max(0.0f, style.Color.Opacity - engine::Time::FrameTime() / m_timeOnHide);
    ShownLabel().SetStyle(std::move(style));
}

void HealthChangePlate::RemoveBehaviour(bool immediate) {
    SetInProggres(false);
    if (!Panel()) return;
    if (immediate)
        Panel()->RemoveBehaviourImmediate(*this);
    else
        Panel()->RemoveBehaviour(*this);
}
