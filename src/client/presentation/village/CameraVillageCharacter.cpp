#include "client/presentation/village/CameraVillageCharacter.h"

#include "app/texts/StringUtils.h"
#include "base/Describe.h"
#include "base/Text.h"
#include "client/presentation/village/VillageCharacters.h"
#include "core/diagnostics/Guards.h"
#include "engine/render/Camera.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "engine/template/Instantiate.h"
#include "ui/panels/Panel.h"

DESCRIBE(CameraVillageCharacter::CharacterPositionSetting, m_characterViewType, m_characterSpawnPoint)
DESCRIBE(CameraVillageCharacter, Base<engine::Component>, m_characterPositionSettings, m_characterPositionSettingsLeft,
         m_rotationSpeedModifier, m_inertialRotationTime, m_lookTarget)

static constexpr char Folder[] = "templates/characters/village/";
static std::string NameOf(CharacterType type) { return base::ToLower(base::EnumText(type)); }
static std::string NewPathOf(CharacterType type) {
    return base::Format("{0}new_menu_templates/{1}_menu", Folder, NameOf(type));
}

engine::LoadRequest<engine::SceneObject> HeroModel::LoadAsync(CharacterType type) {
    return engine::Resources::LoadAsync<engine::SceneObject>(UseNewAnimations ? NewPathOf(type)
                                                                              : Folder + NameOf(type));
}

HeroModel HeroModel::Load(CharacterType type) {
    const std::string prefix = ZR_Client::Utils::StringUtils::GetAnimationPrefix(ToCharacterViewType(type));
    if (UseNewAnimations)
        if (auto source = engine::Resources::Load<engine::SceneObject>(NewPathOf(type)))
            return {std::move(source), prefix + "_menu_passive", prefix + "_menu_active"};
    const std::string path = Folder + NameOf(type);
    auto source = engine::Resources::Load<engine::SceneObject>(path);
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(source.Get(), "template", "Cannot find template at path: " + path);
    return {std::move(source), prefix + "_greathall_idle", ""};
}

CameraVillageCharacter::Side& CameraVillageCharacter::GetSide(PanelSide side) {
    if (side == PanelSide::Left) return m_left;
    if (side == PanelSide::Right) return m_right;
    // An old text, which should say "side".
    throw base::ArgumentOutOfRangeException("panelSide", "Invalid panel size for character view!");
}

// ---- The displayed hero

const engine::Handle<engine::SceneObject>& CameraVillageCharacter::SpawnPointFor(CharacterViewType type,
                                                                                 PanelSide side) const {
    const auto& positions = side == PanelSide::Left ? m_characterPositionSettingsLeft : m_characterPositionSettings;
    const auto* position = positions.Find([=](const auto& setting) { return setting.m_characterViewType == type; });
    if (!position) throw base::KeyNotFoundException("There is no position for " + base::EnumText(type) + ".");
    return position->m_characterSpawnPoint;
}

void CameraVillageCharacter::PlaceCharacter(CharacterType type, PanelSide panelSide, WeaponLooks weapons) {
    Side& side = GetSide(panelSide);
    const auto& spawnPoint = SpawnPointFor(ToCharacterViewType(type), panelSide);
    const HeroModel hero = HeroModel::Load(type);
    if (!std::exchange(m_isInited, true)) GetObject().SetPosition({0, -1000, 1000}); // far away from the village
    ReturnToPool(side);
    Model model = GetModelFromPool(hero.Source->Name());
    if (!model) {
        model = engine::Instantiate(*hero.Source);
        model->SetName(hero.Source->Name());
    }
    if (const auto person = model->GetInChildren<VillageBuildingCharacterRenderer>(engine::Inactive::Included))
        person->UpdateLookTarget(m_lookTarget);
    model->Attach(spawnPoint);
    model->SetLocalScale({1, 1, 1});
    model->SetLayerWithChildren(spawnPoint->Layer());
    side.Hero = model;
    side.Type = ToCharacterViewType(type);
    side.Inertia = 0; // the previous hero may still have been turning
    ShowWeapons(weapons, panelSide);
    model->SetActive(true);
    GetObject().SetActive(true);
    model->GetInChildren<engine::Animation>(engine::Inactive::Included)->Play(hero.Passive);
}

void CameraVillageCharacter::ShowWeapons(WeaponLooks weapons, PanelSide panelSide) {
    const Side& side = GetSide(panelSide);
    if (side.Hero) weapons.ShowOn(*side.Hero, side.Type);
}

void CameraVillageCharacter::AlignWith(const UIBehaviourBase& view, PanelSide panelSide) {
    const Model& hero = GetSide(panelSide).Hero;
    if (!hero) return;
    engine::SceneObject& spawnPoint = *hero->Parent();
    const engine::Camera& camera = *m_lookTarget->Get<engine::Camera>();
    const float middle = view.Panel()->Camera()->WorldToScreen(view.GetObject().Position()).X;
    Vector3f screenPosition = camera.WorldToScreen(spawnPoint.Position());
    if (std::abs(screenPosition.X - middle) < 1) return;
    screenPosition.X = middle;
    spawnPoint.SetPosition(camera.ScreenToWorld(screenPosition));
}

CameraVillageCharacter::Model CameraVillageCharacter::GetModelFromPool(const std::string& name) {
    const auto* found = m_poolCharacters.Find([&](const Model& model) { return model->Name() == name; });
    const Model model = found ? *found : nullptr;
    m_poolCharacters.Remove(model);
    return model;
}

void CameraVillageCharacter::ReturnToPool(Side& side) {
    if (!side.Hero) return;
    side.Hero->SetActive(false);
    m_poolCharacters.Add(std::exchange(side.Hero, nullptr));
}
void CameraVillageCharacter::RemoveCharacter(PanelSide side) {
    ReturnToPool(GetSide(side));
    if (GetSide(Opposite(side)).Hero) return;
    for (const Model& model : std::exchange(m_poolCharacters, {})) engine::Destroy(model);
    GetObject().SetActive(false);
}
void CameraVillageCharacter::DeactivateAllCharacterModel() {
    for (const Model& model : m_poolCharacters) model->SetActive(false);
}

// ---- Rotation

void CameraVillageCharacter::RotateCharacter(float delta, PanelSide panelSide) {
    Side& side = GetSide(panelSide);
    if (!side.Hero) return;
    side.Hero->SetLocalRotation(side.Hero->LocalRotation() *
                                Quaternion::AngleAxis(-delta * m_rotationSpeedModifier, Vector3f::up));
    side.Inertia = delta;
    side.InertiaDecay = delta / m_inertialRotationTime;
}
bool CameraVillageCharacter::IsInertiaRemaining(PanelSide side) { return std::abs(GetSide(side).Inertia) >= 0.001f; }
void CameraVillageCharacter::RotateCharacterInertially(PanelSide panelSide) {
    Side& side = GetSide(panelSide);
    RotateCharacter(side.Inertia, panelSide);
    side.Inertia -= side.InertiaDecay * engine::Time::FrameTime();
}
