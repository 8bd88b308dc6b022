/*
 * Creates a renderer for each weapon that the weapon manager registers, ticks it, and destroys it
 * some time after the weapon is deregistered. Weapons and WeaponRenderers hold the same live
 * renderers and must change together. Deregistration moves a renderer to m_weaponsForDestroy,
 * where it goes on ticking until it is ready to be destroyed.
 */
#include "client/presentation/weapons/WeaponsRenderer.h"

#include "app/assets/AssetProvider.h"
#include "base/Text.h"
#include "core/events/ViewSubscriptions.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scene.h"
#include "engine/template/Instantiate.h"
#include "game/battle/combat/WeaponManager.h"

using Self = WeaponsRenderer;

static const std::string WeaponsFolder = "Templates/objects/Weapons/";

void WeaponsRenderer::Init(::BattleController& battleController) {
    m_battleController = &battleController;
    m_weaponsHolder = engine::Scene::Find("/Weapons");
    if (!m_weaponsHolder) m_weaponsHolder = engine::Scene::Create("Weapons");
    // The holder must exist by now, because OnWeaponRegistered makes it the parent of new
    // renderers.
    battleController.WeaponManager->StartObjectCollection(ViewMethod<&Self::OnWeaponRegistered>(this),
                                                          ViewMethod<&Self::OnWeaponDeregistered>(this));
}

void WeaponsRenderer::DeInit() {
    m_battleController->WeaponManager->StopObjectCollection(ViewMethod<&Self::OnWeaponRegistered>(this),
                                                            ViewMethod<&Self::OnWeaponDeregistered>(this));
    // Renderers that still wait for their time are destroyed now. The exchange empties the member
    // list first.
    for (const View& weapon : std::exchange(m_weaponsForDestroy, {}))
        if (weapon) weapon->DeInit();
    m_battleController = nullptr;
}

std::string WeaponsRenderer::GetTemplatePath(const Weapon& weapon) {
    // Javelins and torches have one template for all characters, so they are checked before type
    // and hand.
    if (weapon.IsJavelin()) return WeaponsFolder + "javelins/javelin";
    if (weapon.IsTorch()) return WeaponsFolder + "torchs/torch";
    const std::string folder = WeaponsFolder + base::ToLower(base::EnumText(BaseWeaponType(weapon.CharacterViewType)));
    switch (weapon.Hand) {
    case EquipmentItemType::AnyHandWeapon: return folder + "/weapon_any_01";
    case EquipmentItemType::RightWeapon: return folder + "/weapon_right_01";
    case EquipmentItemType::LeftWeapon: return folder + "/weapon_left_01";
    default: return "";
    }
}

void WeaponsRenderer::OnWeaponRegistered(Weapon& weapon) {
    auto source = engine::Resources::Load<WeaponRenderer>(GetTemplatePath(weapon));
    // This is the last resort: the source is used below without another check, so a failure here
    // has to crash.
    if (!source) // weapons without a template look like those of a swordsman
        source = BX::Core::Engine::AssetProvider::Instance().LoadAsset<WeaponRenderer>(
            WeaponsFolder + (weapon.IsSword() ? "swordsman/weapon_right_01" : "swordsman/weapon_left_01"),
            {.FailActionType = ::FailActionType::Crash});
    WeaponRenderer& renderer = engine::Instantiate(*source, {.Parent = m_weaponsHolder});
    renderer.GetObject().SetName(weapon.Name);
    // Init comes before the lists, so that Tick and GetRenderer only meet renderers that have
    // their weapon.
    renderer.Init(weapon);
    Weapons.Add(&weapon, renderer);
    WeaponRenderers.Add(renderer);
    weapon.EventWeaponDropped += ViewMethod<&Self::OnWeaponDropped>(this);
}

void WeaponsRenderer::OnWeaponDeregistered(Weapon& weapon) {
    // A copy of the handle, because the entry in Weapons is removed below.
    const View renderer = Weapons[&weapon];
    weapon.EventWeaponDropped -= ViewMethod<&Self::OnWeaponDropped>(this);
    Weapons.Remove(&weapon);
    WeaponRenderers.Remove(renderer);
    m_weaponsForDestroy.Add(renderer);
    renderer->PrepareWeaponRendererForDestroy();
}

void WeaponsRenderer::OnWeaponDropped(Weapon& weapon) {
    const View renderer = GetRenderer(weapon);
    // A stuck weapon keeps the parent that it is stuck to.
    if (renderer && !renderer->IsStuck()) renderer->GetObject().SetParent(m_weaponsHolder);
}

void WeaponsRenderer::Tick() {
    for (int32_t i = 0; i < WeaponRenderers.Count(); i++)
        base::Unhandled::RunVisual([&] { WeaponRenderers[i]->Tick(); });
    // The index grows only when a renderer stays. If the first of two is removed, the second moves
    // to index 0 and is checked next.
    for (int32_t i = 0; i < m_weaponsForDestroy.Count();) {
        const View weapon = m_weaponsForDestroy[i];
        // This tick runs the removal timer, so it comes before the check. A handle whose object is
        // already gone is just removed from the list.
        if (weapon) base::Unhandled::RunVisual([&] { weapon->Tick(); });
        if (weapon && !weapon->ReadyForDestroy) {
            i++;
            continue;
        }
        m_weaponsForDestroy.RemoveAt(i);
        if (weapon) weapon->DeInit();
    }
}
