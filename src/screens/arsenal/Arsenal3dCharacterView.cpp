/*
 * Shows the player's character on a 3D stage beside a panel and lets a swipe turn it.
 * ShowCharacter finds the stage through its camera and starts Place, which loads the model and
 * puts it there. Tick then aligns the stage with this view and applies the rotation. A set m_stage
 * means that the character is shown or loading.
 */
#include "screens/arsenal/Arsenal3dCharacterView.h"

#include "base/Describe.h"
#include "client/presentation/camera/village/CameraManagerVillage.h"
#include "ui/touch/Control.h"

DESCRIBE(Arsenal3dCharacterView, Base<UIBehaviourBase>)

void Arsenal3dCharacterView::OnInit() {
    m_subscriptions.Add(Control()->EventDown, [this] {
        m_isSwipeActive = true;
        m_lastSwipePositionX = Control()->Touch.ScreenPosition.X;
    });
    m_subscriptions.Add(Control()->EventRelease, [this] { m_isSwipeActive = false; });
}

void Arsenal3dCharacterView::OnDeInit() { HideCharacter(); }

void Arsenal3dCharacterView::ShowCharacter(PanelSide side) {
    static constexpr const char* Name = "camera_village_character";
    // A call with another side has no effect until HideCharacter has cleared the stage.
    if (m_stage || !CameraManagerVillage::Inited()) return;
    auto& cameras = CameraManagerVillage::Instance();
    const auto camera = cameras.Cameras().ContainsKey(Name) ? cameras.GetCamera(Name) : cameras.LoadCamera(Name);
    m_stage = camera->GetObject().GetInParents<CameraVillageCharacter>(engine::Inactive::Included);
    m_panelSide = side;
    StartRoutine(Place());
}

/// Loads the character's large model in the background, and then shows it.
engine::Routine<> Arsenal3dCharacterView::Place() {
    const auto model = HeroModel::LoadAsync(m_type); // keeps the model loaded until PlaceCharacter uses it
    co_await model;
    // Reads m_weapons after loading, so changes made in the meantime are included.
    m_stage->PlaceCharacter(m_type, m_panelSide, m_weapons);
}

void Arsenal3dCharacterView::SetWeapons(WeaponLooks weapons) {
    const bool haveChanged = std::exchange(m_weapons, weapons) != weapons;
    // Without a stage the looks are only stored, for Place to use later.
    if (haveChanged && m_stage) m_stage->ShowWeapons(weapons, m_panelSide);
}

void Arsenal3dCharacterView::HideCharacter() {
    m_isSwipeActive = false;
    // Stop Place before clearing m_stage, which it uses after its wait.
    StopAllRoutines();
    if (const auto stage = std::exchange(m_stage, nullptr)) stage->RemoveCharacter(m_panelSide);
}

void Arsenal3dCharacterView::Tick() {
    if (!m_stage) return;
    m_stage->AlignWith(*this, m_panelSide);
    if (m_isSwipeActive) {
        const float x = Control()->Touch.ScreenPosition.X;
        // Turns by the movement since the last tick: from 100 to 112 gives 12, and the next step
        // counts from 112.
        RotateCharacter(x - std::exchange(m_lastSwipePositionX, x));
    } else if (m_stage->IsInertiaRemaining(m_panelSide)) {
        m_stage->RotateCharacterInertially(m_panelSide);
    }
}

void Arsenal3dCharacterView::RotateCharacter(float delta) {
    if (m_stage) m_stage->RotateCharacter(delta, m_panelSide);
}
